import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';

import type { Fleet } from '../../backoffice/model/fleet';
import { firstValue } from '../../ui/streams';
import { AppStateService } from '../state/app-state.service';
import { DriverPortalCapabilitiesService } from './driver-portal-capabilities.service';
import { provideBackOffice } from './provide-back-office';

describe('DriverPortalCapabilitiesService', () => {
  const fleet = { fleetID: 12, fleetURL: 'https://fleet.example' } as Fleet;
  let state: AppStateService;

  beforeEach(() => {
    vi.useFakeTimers();
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideHttpClientTesting(),
        provideTranslateService(),
        provideBackOffice(),
      ],
    });
    state = TestBed.inject(AppStateService);
  });

  const read = () => {
    const values: unknown[] = [];
    TestBed.inject(DriverPortalCapabilitiesService).capabilities.subscribe({
      next: (capabilities) => values.push(capabilities?.pages ?? null),
      error: () => values.push('failed'),
    });
    return values;
  };
  const requests = () => TestBed.inject(HttpTestingController).match(() => true);

  it('asks once for each login and gives no reader the answer of another one', () => {
    state.setSession({ jwt: 'first', fleet });
    const follower = read();
    const [first, ...others] = requests();
    expect(others).toEqual([]);
    first.flush({ pages: ['earnings'] });
    state.setSession({ canDeleteDriver: true });
    expect(read()).toEqual([['earnings']]);
    expect(requests()).toEqual([]);

    state.setSession({ jwt: 'second' });
    const newcomer = read();
    expect(newcomer).toEqual([]);
    requests()[0].flush({});
    expect(newcomer).toEqual([[]]);

    state.clearSession();
    expect(read()).toEqual([null]);
    expect(follower).toEqual([['earnings'], [], null]);
    expect(requests()).toEqual([]);
  });

  it('takes for no list what is none', async () => {
    state.setSession({ jwt: 'token', fleet });
    const capabilities = firstValue(TestBed.inject(DriverPortalCapabilitiesService).capabilities);
    requests()[0].flush({ pages: {}, links: {} });
    expect(await capabilities).toMatchObject({ pages: [], appLinks: undefined });
  });

  it('fails after three retries, and asks again for the next reader', () => {
    state.setSession({ jwt: 'token', fleet });
    const reader = read();
    for (const delay of [1000, 2500, 3000, 0]) {
      requests()[0].flush(null, { status: 503, statusText: 'Down' });
      vi.advanceTimersByTime(delay);
    }
    expect(reader).toEqual(['failed']);
    expect(requests()).toEqual([]);

    const next = read();
    requests()[0].flush({ pages: ['ratings'] });
    expect(next).toEqual([['ratings']]);
  });
});
