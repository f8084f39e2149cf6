import { ApprovalStatus } from '../../backoffice/model/driver-portal';
import { displayDocumentDate, parseDocumentDate } from './document-date';
import { arrangeDocuments, ListedDocument, toDriverDocument, toTemplate } from './document-list';
import { templateOf } from './document-template';
import { documentStatus, expiresSoon } from './driver-document';

describe('the date of a document', () => {
  it('is read in the phone’s time and shown alike', () => {
    const date = parseDocumentDate('03:09 Mon 04/02/2030') as Date;
    expect(date).toEqual(new Date(2030, 1, 4, 3, 9));
    expect([displayDocumentDate(date), displayDocumentDate(date, true)]).toEqual([
      '04-02-2030',
      '04-02-2030 03:09',
    ]);
  });

  it.each([
    '',
    null,
    undefined,
    '31/12/2030',
    '23:59 Tue 31/12/2030 ',
    '00:00 Sat 31/02/2026',
    '9:00 Thu 01/01/2026',
  ])('is none in %j', (text) => expect(parseDocumentDate(text)).toBeNull());
});

const listed = (changes: Partial<ListedDocument>): ListedDocument => ({
  docID: 1,
  type: 'DOC_DRIVER_BADGE_NO',
  name: 'Badge',
  isVehicle: false,
  status: ApprovalStatus.APPROVED,
  ...changes,
});

describe('a listed document', () => {
  it('belongs to a vehicle only when the fleet says so, and has a reason only when it is rejected', () => {
    const vehicle = { vehicleID: 7, vehicleReg: 'AB12 CDE', reason: 'Too dark' };
    expect(toDriverDocument(listed(vehicle))).toMatchObject({
      vehicleID: null,
      vehicleReg: null,
      fleetValidation: { comment: null },
    });
    const rejected = listed({ ...vehicle, isVehicle: true, status: ApprovalStatus.REJECTED });
    expect(toDriverDocument(rejected)).toMatchObject({
      vehicleID: 7,
      vehicleReg: 'AB12 CDE',
      fleetValidation: { comment: 'Too dark' },
    });
  });

  it.each([
    [{}, 'approved'],
    [{ status: ApprovalStatus.NEEDS_APPROVAL }, 'needsApproval'],
    [{ status: ApprovalStatus.REJECTED }, 'rejected'],
    [{ expiry: '23:59 Wed 01/01/2020' }, 'expired'],
    [{ status: 9 as ApprovalStatus }, undefined],
  ])('that is %o stands as %s', (changes, status) => {
    const text = documentStatus(toDriverDocument(listed(changes)))?.text;
    expect(text?.split('.').at(-1)).toBe(status);
  });
});

it.each([
  [-1, false],
  [29, true],
  [31, false],
  [null, false],
])('warns of a document that expires in %s days: %s', (days, isSoon) => {
  const expiryMoment = days === null ? null : new Date(Date.now() + days * 86_400_000);
  expect(expiresSoon({ expiryMoment })).toBe(isSoon);
});

it('finds the type of a document among those of the same name', () => {
  const templates = [
    { type: 'DOC_DRIVER', name: 'Other' },
    { type: 'DOC_VEHICLE', name: 'Other', isVehicle: true },
  ].map(toTemplate);
  const find = (docType: string) => templateOf({ docType, name: 'Other' }, templates);
  expect([find('DOC_DRIVER'), find('DOC_VEHICLE')]).toEqual(templates);
});

it('lists documents by what the fleet calls them, then by vehicle and age', () => {
  const documents = [
    listed({ docID: 1, type: 'MOT', isVehicle: true, vehicleReg: 'ST78 UVW' }),
    listed({ docID: 2, type: 'MOT', isVehicle: true, vehicleReg: 'AB12 CDE', start: '00:00 Thu 01/01/2026' }),
    listed({ docID: 3, type: 'MOT', isVehicle: true, vehicleReg: 'AB12 CDE' }),
    listed({ docID: 4, type: 'DOC_DRIVER', name: 'Photograph' }),
    listed({ docID: 5, type: 'DOC_DRIVER', name: 'Photograph', expiry: '23:59 Wed 01/01/2020' }),
    listed({ docID: 6, type: 'OLD', name: 'Old permit' }),
  ].map(toDriverDocument);
  const templates = [
    { type: 'DOC_DRIVER', name: 'Knowledge test', localName: 'Test' },
    { type: 'DOC_DRIVER', name: 'Photograph', localName: 'passport picture' },
    { type: 'MOT', name: 'MOT', localName: 'Car test' },
  ].map(toTemplate);
  const order = (showExpired: boolean) =>
    arrangeDocuments({ documents, templates }, showExpired).map(({ docID }) => docID);
  expect(order(true)).toEqual([3, 2, 1, 6, 4, 5]);
  expect(order(false)).toEqual([3, 2, 1, 6, 4]);
});
