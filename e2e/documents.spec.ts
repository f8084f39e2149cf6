import type { Page } from '@playwright/test';

import { addFile, button, type ChosenFile, confirm, findPage, openDocuments } from './documents.ts';
import { alert, logIn, ok, startShift } from './driver.ts';
import { takeJob } from './job.ts';
import { becomePhone } from './phone.ts';
import { askew, photograph } from './photograph.ts';
import { expect, shoot, test } from './road.ts';

const pdf = (size: number): ChosenFile => ({
  name: 'policy.pdf',
  mimeType: 'application/pdf',
  buffer: Buffer.alloc(size, ' '),
});

test('shows where each document stands, with its pages', async ({ fleet, page }) => {
  await openDocuments(page);
  const mot = page.getByRole('button', { name: 'MOT certificate' });
  await expect(mot).toContainText(/Needs Approval.*Reg\. No\.: AB12 CDE.*Expires: \d\d-\d\d-\d{4}/);
  const insurance = page.getByRole('button', { name: 'Insurance' });
  await expect(insurance).toBeHidden();
  await page.getByRole('checkbox', { name: 'Show Expired Documents' }).click();
  await expect(insurance).toContainText('Expired');
  await shoot(page, 'documents');

  await mot.click();
  await expect(page.getByText('4471 2093 8201')).toBeVisible();
  await expect(page.locator('app-document-files img')).toBeVisible();
  await shoot(page, 'document');
  await page.locator('app-document-files').getByRole('button').click();
  await expect(page.locator('app-document-image-modal img')).toBeVisible();
  await shoot(page, 'document-page');
  await page.locator('app-document-image-modal').getByRole('button', { name: 'Close' }).click();

  // The second of its pages is gone.
  const accessKeys = ['document-4', 'gone', 'document-5'].map((path) => ({
    key: `${fleet.url}/files/${path}`,
    path,
  }));
  await fleet.reply('downloaddocument', { accessKeys });
  await button(page, 'Back').click();
  await mot.click();
  await confirm(page, 'Failed to download file');
  const pages = page.locator('app-document-item figure');
  await expect(pages).toHaveText([/document-4/, /^\s*2\/3/, /document-5/]);
  await expect(pages.locator('img')).toHaveCount(2);
  await shoot(page, 'document-gap');
});

/** Whether the stored picture is dark at places of it, each way from 0 to 1. */
function isDarkAt(page: Page, address: string, places: readonly (readonly [number, number])[]) {
  return page.evaluate(
    async ([address, places]) => {
      const picture = await createImageBitmap(await (await fetch(address)).blob());
      const { width, height } = picture;
      const context = new OffscreenCanvas(width, height).getContext(
        '2d',
      ) as OffscreenCanvasRenderingContext2D;
      context.drawImage(picture, 0, 0);
      return places.map(([x, y]) => context.getImageData(x * width, y * height, 1, 1).data[0] < 128);
    },
    [address, places] as const,
  );
}

test('makes a straight page of a photograph and replaces the old document with it', async ({
  fleet,
  page,
}) => {
  await openDocuments(page);
  await button(page, 'Add New Document').click();
  const type = page.getByLabel('Document Type');
  // On the arrow.
  await page.locator('tolvex-select-field label').click({ position: { x: 300, y: 30 } });
  expect(await type.evaluate((list) => list.matches(':open'))).toBe(true);
  await page.keyboard.press('Escape');
  await type.selectOption('MOT certificate');
  const vehicle = page.getByLabel('Vehicle Registration');
  await expect(vehicle).toHaveValue('AB12 CDE');
  await fleet.take('getdrivervehicles');
  await page.locator('input-field', { has: vehicle }).locator('svg-icon').click();
  await fleet.take('getdrivervehicles');
  await fleet.expectNone('getdrivervehicles', 300);
  await page.getByLabel('Document Reference').fill('5512');
  await page.getByLabel('Expiry Date').fill('2031-03-31');
  await shoot(page, 'add-document');

  const buffer = await photograph(page, askew);
  await addFile(page, 'Take Photo', { name: 'x.png', mimeType: 'image/png', buffer });
  await findPage(page);
  await shoot(page, 'corners');

  // A corner moves as far as the finger beside it.
  const corner = page.locator('.handle').first();
  const placeOf = async () => (await corner.boundingBox()) ?? { x: 0, y: 0 };
  const before = await placeOf();
  await page.mouse.move(before.x - 10, before.y);
  await page.mouse.down();
  await page.mouse.move(before.x + 20, before.y + 40);
  await expect(page.locator('app-corner-editor canvas')).toBeVisible();
  await shoot(page, 'corner');
  const after = await placeOf();
  expect([after.x - before.x, after.y - before.y].map(Math.round)).toEqual([30, 40]);
  await page.mouse.up();
  await button(page, 'Cancel').click();
  await findPage(page);
  await button(page, 'Crop').click();
  await confirm(page, 'Have you selected the whole document?');
  await expect(button(page, 'Find page')).toBeHidden();
  await shoot(page, 'cropped');
  for (let turn = 0; turn < 4; turn++) {
    await button(page, 'Turn right').click();
  }
  await button(page, 'Confirm').click();
  await confirm(page, 'Are you sure the image clearly shows the document?');
  await expect(page.locator('app-document-files img')).toBeVisible();
  await expect(page.getByLabel('Document Reference')).toHaveValue('5512');
  await shoot(page, 'ready-document');

  const add = button(page, 'Add New Document').last();
  const question = 'Uploading this document will replace the existing MOT certificate.';
  await add.click();
  await expect(alert(page)).toContainText(question);
  await button(page, 'Cancel').click();
  await fleet.expectNone('updatedocument', 500);

  // The pages get lost on the way: what the driver has entered stays, and nothing is asked again.
  await fleet.refuse('uploaddocument', 3);
  await add.click();
  await confirm(page, question);
  await confirm(page, 'Something went wrong');
  const details = {
    docID: 3,
    value: '5512',
    vehicleID: 201,
    expiry: Date.UTC(2031, 2, 31, 22, 59, 59) / 1000,
  };
  await fleet.take('updatedocument', { body: details });
  await fleet.take('uploaddocument');
  await add.click();
  await fleet.take('updatedocument', { body: details });
  await fleet.take('uploaddocument', { body: { docID: 3, pageCount: 1, isVehicle: true } });

  const mot = page.getByRole('button', { name: 'MOT certificate' });
  await expect(mot).toContainText('Expires: 31-03-2031');
  await mot.click();
  const stored = page.locator('app-document-item app-document-files img');
  const address = (await stored.getAttribute('src')) ?? '';
  expect((await page.request.get(address)).headers()['content-type']).toBe('image/jpeg');
  const edges = [0.03, 0.97].flatMap((x) => [0.03, 0.97].map((y) => [x, y] as const));
  expect(await isDarkAt(page, address, [...edges, [0.12, 0.12], [0.38, 0.38], [0.45, 0.45]])).toEqual([
    false,
    false,
    false,
    false,
    true,
    true,
    false,
  ]);
});

test('takes nine files of up to 10 MB', async ({ page }) => {
  await openDocuments(page);
  await button(page, 'Add New Document').click();
  await page.getByLabel('Document Type').selectOption('Knowledge Test');
  const files = page.locator('app-document-files figure');
  await addFile(page, 'Upload PDF', pdf(10_485_761));
  await confirm(page, 'The file is too large and cannot be uploaded.');
  for (let count = 1; count <= 9; count++) {
    await addFile(page, 'Upload PDF', pdf(count === 1 ? 10_485_760 : 10));
    await expect(files).toHaveCount(count);
  }
  await addFile(page, 'Upload PDF', pdf(10));
  await confirm(page, 'You cannot upload more than 9 files at a time.');
  await expect(files).toHaveCount(9);
});

test('takes pictures and files from a phone', async ({ page }) => {
  await becomePhone(page);
  await openDocuments(page);
  await button(page, 'Add New Document').click();
  await page.getByLabel('Document Type').selectOption('Knowledge Test');
  const files = page.locator('app-document-files figure');
  await button(page, 'Add File').click();
  await button(page, 'Upload PDF').click();
  await expect(files).toHaveText([/policy\.pdf/]);
  await button(page, 'Add File').click();
  await button(page, 'Take Photo').click();
  await button(page, 'Confirm').click();
  await confirm(page, 'Are you sure the image clearly shows the document?');
  await expect(files).toHaveText([/policy\.pdf/, /image2/]);
});

test('waits for the image library only to crop, and once for all pictures', async ({ page }) => {
  let arrive = (): void => undefined;
  const arrival = new Promise<void>((resolve) => (arrive = resolve));
  let loads = 0;
  await page.route(/worker-chunk/, async (route) => {
    const response = await route.fetch();
    if ((await response.body()).length > 1_000_000) {
      loads++;
      await arrival;
    }
    await route.fulfill({ response });
  });
  await openDocuments(page);
  await button(page, 'Add New Document').click();
  await page.getByLabel('Document Type').selectOption('Knowledge Test');
  const buffer = await photograph(page, askew);
  const files = page.locator('app-document-files figure');
  for (let count = 1; count <= 2; count++) {
    await addFile(page, 'Take Photo', { name: 'x.png', mimeType: 'image/png', buffer });
    if (count === 2) {
      arrive();
      await findPage(page);
      await button(page, 'Cancel').click();
    }
    await button(page, 'Confirm').dblclick();
    await confirm(page, 'Are you sure the image clearly shows the document?');
    await expect(files).toHaveCount(count);
    await expect(page.locator('ion-alert, ion-loading')).toHaveCount(0);
  }
  expect(loads).toBe(1);
});

test('gives way to a job, and keeps what was entered until it is done', async ({ fleet, page }) => {
  await logIn(page);
  await startShift(page);
  const open = async () => {
    await button(page, 'Menu').click();
    await page.getByRole('button', { name: 'Documents' }).click();
    await button(page, 'Add New Document').click();
  };
  await open();
  await page.getByLabel('Document Type').selectOption('Knowledge Test');
  await page.getByLabel('Document Reference').fill('5512');
  const buffer = await photograph(page, askew);
  await addFile(page, 'Take Photo', { name: 'x.png', mimeType: 'image/png', buffer });
  await expect(button(page, 'Turn right')).toBeVisible();
  await takeJob(page, fleet, 'cash');
  await expect(page.locator('app-customise-document, app-add-document')).toHaveCount(0);
  await fleet.cancel();
  await ok(page).click();
  await open();
  await expect(page.getByLabel('Document Reference')).toHaveValue('5512');
  await expect(page.locator('app-document-files img')).toBeVisible();
  await shoot(page, 'document-after-job');
});
