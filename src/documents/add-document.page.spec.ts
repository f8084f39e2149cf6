import { TestBed } from '@angular/core/testing';
import { of, Subject } from 'rxjs';

import { FormPageTestBed } from '../app/forms/testing/form-page-test-bed';
import { AppStateService } from '../app/state/app-state.service';
import type { Fleet } from '../backoffice/model/fleet';
import { CustomiseDocumentService } from '../pagecrop/customise-document.service';
import { SelectVehicleService } from '../signon/select-vehicle.service';
import { firstValue } from '../ui/streams';
import { AddDocumentPage } from './add-document.page';
import { DocumentCaptureService } from './document-capture.service';
import { DocumentService, SavedDocument } from './document.service';
import { toTemplate } from './model/document-list';
import { DocumentFile, DocumentFileType } from './model/driver-document';

describe('the page on which a document is added, when a job takes its place', () => {
  const photograph: DocumentFile = {
    fileName: 'image1',
    fileType: DocumentFileType.IMAGE,
    filePath: 'data:image/jpeg;base64,',
  };
  const templates = [{ type: 'MOT', name: 'Car test', manExpiry: true, isVehicle: true }].map(toTemplate);
  const customising = { customise: vi.fn(), release: () => undefined };
  const selectDocument = vi.fn();
  const select = vi.fn();
  const uploadDocumentFiles = vi.fn();
  let phone: FormPageTestBed<AddDocumentPage>;

  beforeEach(async () => {
    vi.resetAllMocks();
    phone = new FormPageTestBed();
    TestBed.configureTestingModule({
      providers: [
        { provide: CustomiseDocumentService, useValue: customising },
        { provide: DocumentCaptureService, useValue: { selectDocument } },
        {
          provide: DocumentService,
          useValue: {
            documentsAndTemplates: of({ documents: [], templates }),
            isSupportingMultiVehicleDocs: of(true),
            uploadDocumentFiles,
          },
        },
        { provide: SelectVehicleService, useValue: { select } },
      ],
    });
    phone.store.setUser({ id: 1 });
    TestBed.inject(AppStateService).setSession({ jwt: 'token', fleet: { fleetID: 7 } as Fleet });
    await phone.enter(AddDocumentPage);
  });

  const chooseType = async () => {
    const types = phone.find('select') as HTMLSelectElement;
    types.selectedIndex = 1;
    types.dispatchEvent(new Event('change'));
    await phone.settle();
  };
  const fillIn = async () => {
    select.mockReturnValue(of({ vehicleID: 3, registration: 'AB12 CDE' }));
    await chooseType();
    await phone.type('docValue', '5512');
    await phone.type('expiryDate', '2031-03-31');
  };
  const acceptJob = () => {
    TestBed.inject(AppStateService).setDriverStatus({ isOnDespatchedJob: true });
    phone.hide();
  };

  it('asks for no vehicle any more', async () => {
    const vehicles = new Subject();
    select.mockReturnValue(vehicles);
    await chooseType();
    expect(vehicles.observed).toBe(true);
    acceptJob();
    expect(vehicles.observed).toBe(false);
  });

  it.each([
    { when: 'is being taken', isCropping: false },
    { when: 'is being cropped', isCropping: true },
  ])('keeps what was entered, and a picture that $when', async ({ isCropping }) => {
    const taken = new Subject<DocumentFile>();
    const cropped = new Subject<null>();
    selectDocument.mockReturnValue(firstValue(taken));
    customising.customise.mockReturnValue(firstValue(cropped));
    await fillIn();
    phone.find('form > ion-button')?.click();
    if (isCropping) {
      taken.next(photograph);
      await phone.settle();
    }
    acceptJob();
    phone.leave();
    taken.next(photograph);
    cropped.next(null);
    await phone.settle();
    expect(customising.customise).toHaveBeenCalledTimes(isCropping ? 1 : 0);

    await phone.enter(AddDocumentPage);
    const value = (name: string) => (phone.find(`#${name}`) as HTMLInputElement).value;
    expect(['vehicleReg', 'docValue', 'expiryDate'].map(value)).toEqual(['AB12 CDE', '5512', '2031-03-31']);
    expect((phone.find('select') as HTMLSelectElement).selectedOptions[0].text).toBe('Car test');
    expect(phone.find('img')?.getAttribute('src')).toBe(photograph.filePath);
    expect(select).toHaveBeenCalledOnce();
  });

  it.each([
    { when: 'before the page is gone', answered: 'early' },
    { when: 'before the driver is back', answered: 'between' },
    { when: 'after the driver is back', answered: 'late' },
  ])('sends a document once, when the answer comes $when', async ({ answered }) => {
    const answer = new Subject<SavedDocument>();
    const answerAt = async (moment: string) => {
      if (moment === answered) {
        answer.next({ currentDoc: { docID: 8, isVehicle: true }, isComplete: true });
        await phone.settle();
      }
    };
    selectDocument.mockResolvedValue(photograph);
    customising.customise.mockResolvedValue(photograph);
    uploadDocumentFiles.mockReturnValue(answer);
    await fillIn();
    phone.find('form > ion-button')?.click();
    await phone.settle();
    const send = async () => {
      phone.find('ion-footer ion-button')?.click();
      await phone.settle();
    };
    await send();
    acceptJob();
    await answerAt('early');
    phone.leave();
    await answerAt('between');

    await phone.enter(AddDocumentPage);
    await send();
    await answerAt('late');
    expect(uploadDocumentFiles).toHaveBeenCalledOnce();
    expect(phone.navigation.navigateBack.mock.calls).toEqual(
      answered === 'late' ? [['/profile/documents']] : [],
    );
    phone.leave();
    await phone.enter(AddDocumentPage);
    expect(phone.find('img')).toBeNull();
  });
});
