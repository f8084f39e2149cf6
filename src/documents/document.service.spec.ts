import { TestBed } from '@angular/core/testing';
import { of, ReplaySubject } from 'rxjs';

import { DriverPortalCapabilitiesService } from '../app/backoffice/driver-portal-capabilities.service';
import { DriverPortalService } from '../backoffice/driver-portal.service';
import { DocumentService } from './document.service';

describe('DocumentService', () => {
  const capabilities = new ReplaySubject<{ pages: string[] } | null>(1);
  const post = vi.fn((..._request: unknown[]) =>
    of({
      currentDocs: [
        { type: 'LIC', name: 'Driving Licence', status: 3 },
        { type: 'BADGE', name: 'Driver Badge', status: 3 },
        { type: 'MEDIC', name: 'Medical Certificate', status: 1 },
        { type: 'DOC_DRIVER', name: 'Photograph', status: 3 },
        { type: 'OLD', name: 'Old Permit', status: 3 },
      ],
      requiredDocs: [
        { type: 'LIC', name: 'Driving Licence', localName: 'Taxi Licence' },
        { type: 'BADGE', name: 'Driver Badge', localName: '' },
        { type: 'PHOTO', name: 'Photograph', localName: 'Passport Picture' },
      ],
    }),
  );

  beforeEach(() =>
    TestBed.configureTestingModule({
      providers: [
        { provide: DriverPortalCapabilitiesService, useValue: { capabilities } },
        { provide: DriverPortalService, useValue: { post } },
      ],
    }),
  );

  it('names the rejected documents in the words of the fleet, where it keeps documents, once for each login', () => {
    const names: (readonly string[])[] = [];
    const follow = () =>
      TestBed.inject(DocumentService).rejectedDocs.subscribe((rejected) => names.push(rejected));
    const homePage = follow();
    capabilities.next(null);
    capabilities.next({ pages: ['earnings'] });
    expect(post).not.toHaveBeenCalled();

    capabilities.next({ pages: ['documents'] });
    expect(names).toEqual([['Taxi Licence', 'Driver Badge', 'Passport Picture', 'Old Permit']]);
    homePage.unsubscribe();
    follow();
    expect(names).toHaveLength(1);
    capabilities.next({ pages: ['documents'] });
    expect(names).toHaveLength(2);
  });
});
