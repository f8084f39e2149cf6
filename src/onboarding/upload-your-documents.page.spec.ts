import { TestBed } from '@angular/core/testing';
import { NEVER, of, throwError } from 'rxjs';

import { FormPageTestBed } from '../app/forms/testing/form-page-test-bed';
import { AppStateService } from '../app/state/app-state.service';
import type { Fleet } from '../backoffice/model/fleet';
import { DocumentCaptureService } from '../documents/document-capture.service';
import { DocumentService } from '../documents/document.service';
import { CustomiseDocumentService } from '../pagecrop/customise-document.service';
import { OnboardingDocumentStatus } from './model/onboarding-document';
import type { OnboardingDriver } from './model/onboarding-driver';
import { OnboardingService } from './onboarding.service';
import { UploadYourDocumentsPage } from './upload-your-documents.page';

describe('the page of the documents to hand in', () => {
  const badge = { documentID: 4, type: 'DOC_DRIVER_BADGE_NO', name: 'Badge', value: 'B-1' };
  const templates = [{ type: badge.type, name: 'Badge', docMandatory: true }];
  const licenceAuthorities = ['HDC', 'NBC'].map((name) => ({ shortName: name, fullName: name }));
  const onboarding = {
    getDriver: vi.fn(() => NEVER),
    changeDriver: (change: (known: OnboardingDriver) => OnboardingDriver) => {
      const state = TestBed.inject(AppStateService);
      state.setOnboardingDriver(change(state.onboardingDriver.value as OnboardingDriver));
    },
    updateDriver: vi.fn(),
    listDriverDocTemplates: vi.fn(),
    listVehicleDocTemplates: () => of({ errorCode: 0, templates: [] }),
    listLicenceAuthority: () => of({ errorCode: 0, licenceAuthorities }),
  };
  const documents = {
    readDocumentFiles: () => of([]),
    uploadDocumentFiles: vi.fn((_template: object, { value }: { value: string }) =>
      of({ currentDoc: { docID: Number(value) }, isComplete: true }),
    ),
  };
  let phone: FormPageTestBed<UploadYourDocumentsPage>;

  beforeEach(() => {
    vi.clearAllMocks();
    phone = new FormPageTestBed();
    TestBed.configureTestingModule({
      providers: [
        { provide: CustomiseDocumentService, useValue: { release: () => undefined } },
        { provide: DocumentCaptureService, useValue: {} },
        { provide: DocumentService, useValue: documents },
        { provide: OnboardingService, useValue: onboarding },
      ],
    });
    phone.store.setUser({ id: 1 });
    TestBed.inject(AppStateService).setSession({ jwt: 'token', fleet: { fleetID: 7 } as Fleet });
    onboarding.listDriverDocTemplates.mockReturnValue(of({ errorCode: 0, templates }));
  });

  const enter = async (status: OnboardingDocumentStatus) => {
    TestBed.inject(AppStateService).setOnboardingDriver({
      driverId: 1,
      licenceAuthority: 'HDC',
      onboarding: { tasks: {} },
      currentDocs: [{ ...badge, status }],
    });
    await phone.enter(UploadYourDocumentsPage);
    await phone.settle();
  };
  const select = () => phone.find('select') as HTMLSelectElement;
  const authority = () => select().selectedOptions[0].text;

  it.each([
    ['refuses', of({ errorCode: 4 })],
    ['does not get', throwError(() => new Error('No link'))],
  ])('puts the licence authority back when the fleet %s another', async (_, reply) => {
    onboarding.updateDriver.mockReturnValue(reply);
    await enter(OnboardingDocumentStatus.PENDING);
    expect(authority()).toBe('HDC');
    select().selectedIndex = 2;
    select().dispatchEvent(new Event('change'));
    await phone.settle();
    expect(onboarding.updateDriver.mock.lastCall?.[1]).toEqual({ licenceAuthority: 'NBC' });
    expect(authority()).toBe('HDC');
    expect(phone.alerts.show).toHaveBeenCalledExactlyOnceWith({
      message: 'error.onboarding.licenceAuthorityUpdateFailed',
    });
  });

  it('takes the licence authority also without the list of documents, and asks for that again', async () => {
    onboarding.listDriverDocTemplates.mockReturnValueOnce(throwError(() => new Error('No link')));
    await enter(OnboardingDocumentStatus.PENDING);
    expect(authority()).toBe('HDC');
    expect(phone.text).not.toContain('Badge');
    phone.find('app-load-state button, app-load-state ion-button')?.click();
    await phone.settle();
    expect(phone.text).toContain('Badge');
    expect(phone.find('app-load-state')).toBeNull();
  });

  it('takes one document after the other while the fleet is slow to tell of the last', async () => {
    const names = ['Licence', 'Medical'];
    const missing = names.map((name) => ({ type: `DOC_DRIVER_${name}`, name, docMandatory: true }));
    onboarding.listDriverDocTemplates.mockReturnValue(of({ errorCode: 0, templates: missing }));
    await enter(OnboardingDocumentStatus.PENDING);
    for (const [index, name] of names.entries()) {
      await phone.tap(name);
      await phone.type('documentValue', String(index + 10));
      await phone.tap('Save');
      expect(phone.find('[role="dialog"]')).toBeNull();
    }
    expect(documents.uploadDocumentFiles).toHaveBeenCalledTimes(2);
    expect(phone.text.match(/Needs Approval/g)).toHaveLength(2);
  });

  it('keeps what was begun until it is undone', async () => {
    await enter(OnboardingDocumentStatus.REJECTED);
    const editBadge = async (value: string) => {
      await phone.tap('Badge');
      if (!phone.text.includes('Save')) {
        await phone.tap('Replace Document');
      }
      await phone.type('documentValue', value);
      phone.find('[role="dialog"] [aria-label="Close"]')?.click();
      await phone.settle();
    };
    await editBadge('B-2');
    expect(phone.text).toContain('Not sent yet');
    await editBadge('B-1');
    expect(phone.text).not.toContain('Not sent yet');
  });
});
