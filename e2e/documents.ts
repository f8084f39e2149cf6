import { expect, type Locator, type Page } from '@playwright/test';

import { alert, logIn, ok } from './driver.ts';

/** What drivers do with their documents. */

export function button(page: Page, name: string): Locator {
  return page.getByRole('button', { name, exact: true });
}

export async function openDocuments(page: Page): Promise<void> {
  await logIn(page);
  await button(page, 'Menu').click();
  await page.getByRole('button', { name: 'Documents' }).click();
}

export interface ChosenFile {
  readonly name: string;
  readonly mimeType: string;
  readonly buffer: Buffer;
}

export async function addFile(page: Page, source: string, file: ChosenFile): Promise<void> {
  await button(page, 'Add File').click();
  const chooser = page.waitForEvent('filechooser');
  await button(page, source).click();
  await (await chooser).setFiles(file);
}

/** The image library may still be on its way to a slow machine: then the app says so, and the driver tries again. */
export async function findPage(page: Page): Promise<void> {
  await expect(async () => {
    if (await alert(page).isVisible()) {
      await ok(page).click();
    }
    await button(page, 'Find page').click();
    await expect(page.locator('.handle')).toHaveCount(4, { timeout: 15_000 });
  }).toPass();
  // Until it is gone, it takes what is meant for a corner.
  await expect(page.locator('ion-loading')).toHaveCount(0);
}

export async function confirm(page: Page, question: string): Promise<void> {
  const asked = alert(page).filter({ hasText: question });
  await asked.getByRole('button', { name: 'Ok' }).click();
  await expect(asked).toBeHidden();
}
