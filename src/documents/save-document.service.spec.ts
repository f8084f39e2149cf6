import { TestBed } from '@angular/core/testing';
import { defer, of, throwError } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { DeviceStoreService } from '../app/state/device-store.service';
import { ApprovalStatus } from '../backoffice/model/driver-portal';
import { ActiveJob } from '../jobs/model/active-job';
import { DocumentService } from './document.service';
import { toDriverDocument, toTemplate } from './model/document-list';
import { SaveDocumentService } from './save-document.service';

const stored = (docID: number, name: string, vehicleReg: string, status = ApprovalStatus.APPROVED) =>
  toDriverDocument({ docID, type: '-', name, isVehicle: true, vehicleID: 1, vehicleReg, status });

describe('SaveDocumentService', () => {
  const mot = stored(7, 'MOT', 'ab12 CDE');
  const documents = [stored(5, 'Insurance', 'AB12 CDE'), stored(6, 'MOT', 'ST78 UVW'), mot];
  const alerts = {
    show: vi.fn(() => Promise.resolve()),
    confirm: vi.fn(),
    whileLoading: vi.fn((_message: unknown, work: () => unknown) => work()),
  };
  const documentService = {
    documentsAndTemplates: of({ documents, templates: [] }),
    isSupportingMultiDriverDocs: of(false),
    isSupportingMultiVehicleDocs: of(false),
    uploadDocumentFiles: vi.fn((_template: unknown, { docID }: { docID: number }) =>
      of({ currentDoc: { docID } }),
    ),
    handleError: vi.fn(() => Promise.resolve()),
  };

  beforeEach(() => {
    vi.clearAllMocks();
    TestBed.configureTestingModule({
      providers: [
        { provide: AlertPresenterService, useValue: alerts },
        { provide: DocumentService, useValue: documentService },
      ],
    });
  });

  const save = async (vehicleReg: string, replaced: typeof mot | null) => {
    const template = toTemplate({ type: 'DOC_VEHICLE_MOT', name: 'MOT', isVehicle: true });
    const draft = { template, vehicleReg, value: '', vehicleID: 1, startMoment: null, expiryMoment: null };
    await TestBed.inject(SaveDocumentService).save(draft, documents, replaced);
    return documentService.uploadDocumentFiles.mock.calls.map(([, { docID }]) => docID);
  };

  it.each([
    { does: 'asks before it replaces', reg: 'AB12 CDE', asks: true, saved: [7] },
    { does: 'sends nothing after a no', reg: 'AB12 CDE', asks: true, saysNo: true, saved: [] },
    { does: 'stores a new one for another vehicle', reg: 'XY90 ZAB', saved: [0] },
    { does: 'stores a new one beside the old', several: true, reg: 'AB12 CDE', saved: [0] },
    { does: 'asks also about one to be replaced', replaced: mot, reg: 'AB12 CDE', asks: true, saved: [7] },
    { does: 'leaves the replaced one to its vehicle', replaced: mot, reg: 'ST78 UVW', saved: [0] },
    {
      does: 'keeps what is approved',
      several: true,
      replaced: mot,
      reg: 'AB12 CDE',
      refuses: true,
      saved: [],
    },
  ])(
    '$does: $reg, several allowed: $several',
    async ({ several, reg, replaced, asks, saysNo, refuses, saved }) => {
      documentService.isSupportingMultiVehicleDocs = of(!!several);
      alerts.confirm.mockResolvedValue(!saysNo);
      expect(await save(reg, replaced ?? null)).toEqual(saved);
      expect(alerts.confirm).toHaveBeenCalledTimes(asks ? 1 : 0);
      expect(alerts.show).toHaveBeenCalledTimes(refuses ? 1 : 0);
    },
  );

  it('goes on with the upload, and covers no job that has come meanwhile', async () => {
    documentService.isSupportingMultiVehicleDocs = defer(() => {
      TestBed.inject(DeviceStoreService).setActiveJob(ActiveJob.init({ id: 1 }));
      return of(true);
    });
    expect(await save('AB12 CDE', null)).toEqual([0]);
    expect(alerts.whileLoading).toHaveBeenCalledOnce();
  });

  it('says so when the fleet cannot be asked, and stores nothing', async () => {
    const failure = new Error('No network');
    documentService.isSupportingMultiVehicleDocs = throwError(() => failure);
    expect(await save('AB12 CDE', null)).toEqual([]);
    expect(documentService.handleError).toHaveBeenCalledExactlyOnceWith(failure);
  });
});
