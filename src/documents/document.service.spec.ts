import { HttpHeaderResponse, HttpHeaders, provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { Observable, of, ReplaySubject, throwError } from 'rxjs';

import { AlertPresenterService } from '../app/alerts/alert-presenter.service';
import { DriverPortalCapabilitiesService } from '../app/backoffice/driver-portal-capabilities.service';
import { DriverPortalService } from '../backoffice/driver-portal.service';
import { HandledError, UnhandledError } from '../backoffice/errors';
import { firstValue } from '../ui/streams';
import { DocumentService } from './document.service';
import { displayDocumentDate } from './model/document-date';
import { DocumentFile, DocumentFileType } from './model/driver-document';

describe('DocumentService', () => {
  const capabilities = new ReplaySubject<{ pages: string[] } | null>(1);
  /** What the driver portal replies, by verb. */
  let replies: Record<string, object>;
  const post = vi.fn((verb: string, _body: object): Observable<object> => {
    const reply = replies[verb];
    return reply instanceof HandledError ? throwError(() => reply) : of(reply);
  });
  const show = vi.fn((_alert: { message: unknown }) => Promise.resolve());
  const refusal = (code: number) => new HandledError(code, of(`Refused with ${code}`));
  const messages = () => show.mock.calls.map(([{ message }]) => message);

  beforeEach(() => {
    vi.resetAllMocks();
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideHttpClientTesting(),
        { provide: DriverPortalCapabilitiesService, useValue: { capabilities } },
        { provide: DriverPortalService, useValue: { post } },
        { provide: AlertPresenterService, useValue: { show } },
      ],
    });
  });
  const service = () => TestBed.inject(DocumentService);
  const storage = () => TestBed.inject(HttpTestingController);

  it('names the rejected documents in the words of the fleet, where it keeps documents, once for each login', () => {
    replies = {
      listdocuments: {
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
      },
    };
    const names: (readonly string[])[] = [];
    const follow = () => service().rejectedDocs.subscribe((rejected) => names.push(rejected));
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

  describe('the pages of a document', () => {
    const read = () => {
      const given: unknown[] = [];
      service()
        .readDocumentFiles({ docID: 4, vehicleID: 201 })
        .subscribe((files) => given.push(files));
      return given;
    };

    it('keep a gap for the one that cannot be had', async () => {
      const page = (key: string) => ({ key: `https://store.example/${key}?sig=1`, path: `a/${key}` });
      replies = { downloaddocument: { accessKeys: [page('p1'), page('p2'), page('p3')] } };
      const given = read();
      expect(post).toHaveBeenCalledWith('downloaddocument', {
        verbVersion: '1.0',
        docID: 4,
        isVehicle: true,
      });
      // The bytes themselves are for whoever shows the page.
      const answer = (key: string, type: string, status = 200) => {
        const headers = new HttpHeaders({ 'Content-Type': type });
        const request = storage().expectOne(({ url }) => url.includes(key));
        request.event(new HttpHeaderResponse({ headers, status, url: request.request.url }));
        expect(request.cancelled).toBe(true);
      };
      answer('p1', 'image/jpeg');
      answer('p2', 'text/plain', 404);
      answer('p3', 'application/pdf');
      await vi.waitFor(() => expect(given).toHaveLength(1));
      expect(given[0]).toEqual([
        {
          fileName: 'p1.jpg',
          fileType: DocumentFileType.IMAGE,
          filePath: 'https://store.example/p1?sig=1',
        },
        undefined,
        expect.objectContaining({ fileName: 'p3.pdf', fileType: DocumentFileType.PDF }),
      ]);
      expect(messages()).toEqual(['error.azureStorage.DOWNLOAD_ERROR']);
    });

    it.each([
      [15, []],
      [13, [{ text: 'Refused with 13' }]],
    ])('are not known after a refusal with %i, of which the driver reads %o', async (code, texts) => {
      replies = { downloaddocument: refusal(code) };
      const given = read();
      await vi.waitFor(() => expect(given).toEqual([undefined]));
      expect(messages()).toEqual(texts);
    });
  });

  describe('an upload', () => {
    const file = (mediaType: string): DocumentFile => ({
      fileName: 'page',
      fileType: DocumentFileType.IMAGE,
      filePath: `data:${mediaType};base64,AAAA`,
    });
    const uploadAs = (docTypeName: string, ...files: DocumentFile[]) => {
      const given: unknown[] = [];
      service()
        .uploadDocumentFiles(
          { docTypeName, isVehicleDoc: false },
          {
            docID: 0,
            value: 'B-1',
            vehicleID: 201,
            startMoment: null,
            expiryMoment: new Date(1_900_000_000_999),
            files,
          },
        )
        .subscribe((saved) => given.push(saved));
      return given;
    };
    const upload = (...files: DocumentFile[]) => uploadAs('Badge', ...files);
    const currentDoc = { docID: 12, isVehicle: false };
    const accessKeys = [{ key: 'https://store.example/1' }, { key: 'https://store.example/2' }];

    it('stores the details, then each page at its address as what it is', async () => {
      replies = { updatedocument: { currentDoc }, uploaddocument: { accessKeys } };
      const given = upload(file('image/jpeg'), file('application/pdf'));
      expect(post.mock.calls).toEqual([
        [
          'updatedocument',
          {
            verbVersion: '1.0',
            docID: 0,
            name: 'Badge',
            start: null,
            expiry: 1_900_000_000,
            isVehicle: false,
            value: 'B-1',
            vehicleID: 0,
          },
        ],
        ['uploaddocument', { verbVersion: '1.0', docID: 12, pageCount: 2, isVehicle: false }],
      ]);
      for (const [{ key }, mediaType, extension] of [
        [accessKeys[0], 'image/jpeg', 'jpg'],
        [accessKeys[1], 'application/pdf', 'pdf'],
      ] as const) {
        const sent = await vi.waitFor(() => storage().expectOne({ method: 'PUT', url: key }));
        expect(sent.request.headers.get('x-ms-blob-type')).toBe('BlockBlob');
        expect(sent.request.headers.get('x-ms-meta-FileType')).toBe(extension);
        expect((sent.request.body as Blob).type).toBe(mediaType);
        sent.flush('');
      }
      await vi.waitFor(() => expect(given).toEqual([{ currentDoc, isComplete: true }]));
      expect(messages()).toEqual([]);
    });

    it('tells once of pages that are lost, and under which number to try again', async () => {
      replies = { updatedocument: { currentDoc }, uploaddocument: { accessKeys } };
      const given = upload(file('image/jpeg'), file('image/jpeg'));
      for (const { key: url } of accessKeys) {
        (await vi.waitFor(() => storage().expectOne(url))).error(new ProgressEvent('error'));
      }
      await vi.waitFor(() => expect(given).toEqual([{ currentDoc, isComplete: false }]));
      expect(messages()).toEqual(['error.azureStorage.UPLOAD_ERROR']);
    });

    it('goes on with the new document that the fleet has stored without its answer getting through', async () => {
      post.mockReturnValueOnce(throwError(() => new UnhandledError(null, of('No link'))));
      const given = upload();
      await vi.waitFor(() => expect(given).toEqual([undefined]));
      const [day, time] = displayDocumentDate(new Date(1_900_000_000_999), true).split(' ');
      const expiry = `${time} Sun ${day.replaceAll('-', '/')}`;
      const stored = { type: '-', name: 'Badge', value: 'B-1', status: 2, expiry };
      replies = {
        updatedocument: { currentDoc },
        listdocuments: {
          currentDocs: [
            { ...stored, docID: 3, expiry: '' },
            { ...stored, docID: 12 },
          ],
        },
      };
      uploadAs('Licence');
      upload();
      upload();
      const numbers = post.mock.calls
        .filter(([verb]) => verb === 'updatedocument')
        .map(([, body]) => (body as { docID: number }).docID);
      expect(numbers).toEqual([0, 0, 12, 0]);
    });

    it('takes no other document for it whose replacement got no answer either', async () => {
      const stored = { docID: 5, type: '-', name: 'Badge', value: 'B-5', status: 2, expiry: '' };
      const numbers: number[] = [];
      post.mockImplementation((verb, body) => {
        if (verb === 'listdocuments') {
          return of({ currentDocs: [stored] });
        }
        const { docID, value } = body as { docID: number; value: string };
        numbers.push(docID);
        Object.assign(stored, docID === 5 && { value });
        return throwError(() => new UnhandledError(null, of('No link')));
      });
      for (const [docID, value] of [
        [0, 'NEW'],
        [5, 'B-6'],
        [0, 'NEW'],
      ] as const) {
        const details = { docID, value, vehicleID: null, startMoment: null, expiryMoment: null, files: [] };
        const type = { docTypeName: 'Badge', isVehicleDoc: false };
        await firstValue(service().uploadDocumentFiles(type, details));
      }
      expect(numbers).toEqual([0, 5, 0]);
    });

    it('finds it also when its correction was stored in the same way', async () => {
      const stored = { docID: 12, type: '-', name: 'Badge', status: 2, expiry: '' };
      const numbers: number[] = [];
      post.mockImplementation((verb, body) => {
        if (verb === 'listdocuments') {
          return of({ currentDocs: numbers.length > 0 ? [stored] : [] });
        }
        const { docID, value } = body as { docID: number; value: string };
        numbers.push(docID);
        Object.assign(stored, { value });
        return throwError(() => new UnhandledError(null, of('No link')));
      });
      for (const value of ['B-1', 'B-2', 'B-2']) {
        const details = {
          docID: 0,
          value,
          vehicleID: null,
          startMoment: null,
          expiryMoment: null,
          files: [],
        };
        const type = { docTypeName: 'Badge', isVehicleDoc: false };
        await firstValue(service().uploadDocumentFiles(type, details));
      }
      expect(numbers).toEqual([0, 12, 12]);
    });

    it.each([
      ['the details', { updatedocument: refusal(15) }, undefined],
      [
        'the pages',
        { updatedocument: { currentDoc }, uploaddocument: refusal(15) },
        { currentDoc, isComplete: false },
      ],
    ])('says why the fleet refuses %s', async (_, answers, saved) => {
      replies = answers;
      const given = upload(file('image/jpeg'));
      await vi.waitFor(() => expect(given).toEqual([saved]));
      expect(messages()).toEqual([{ text: 'Refused with 15' }]);
    });
  });
});
