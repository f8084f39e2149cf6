import { expect, type Locator, type Page } from '@playwright/test';

/** What drivers do in the app, found by what they see of it. Each ends when the app shows that it is done. */

/** Opens the app and logs in, as somebody new or as the driver whom the phone knows. */
export async function logIn(page: Page, phone = '07700900001', password = 'driver1'): Promise<void> {
  await page.goto('/');
  const passwordField = page.getByRole('textbox', { name: 'Password' });
  await passwordField.fill(password);
  // By its label: the page has no roles while an alert lies over it.
  const phoneField = page.getByLabel('Phone Number');
  if (await phoneField.isVisible()) {
    await phoneField.fill(phone);
  }
  await page.getByRole('button', { name: 'Login', exact: true }).click();
  await expect(page.getByRole('button', { name: 'Start Shift' })).toBeVisible();
  // The login is still on its way out.
  await expect(passwordField).toBeHidden();
}

export async function startShift(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Start Shift' }).click();
  await expect(page.getByRole('heading', { name: 'Queue List' })).toBeVisible();
}

/** Chooses from the button that holds everything for the shift. */
export async function chooseAction(page: Page, action: string): Promise<void> {
  await page.getByRole('button', { name: 'Shift', exact: true }).click();
  await page.getByRole('button', { name: action }).click();
}

export async function finishShift(page: Page): Promise<void> {
  await chooseAction(page, 'Finish Shift');
  await ok(page).click();
  await expect(page.getByRole('button', { name: 'Start Shift' })).toBeVisible();
}

/** What the app tells or asks the driver over whatever is on the screen. */
export function alert(page: Page): Locator {
  return page.getByRole('alertdialog');
}

export function ok(page: Page): Locator {
  return page.getByRole('button', { name: 'Ok', exact: true });
}

/** The card with the driver's queue and place. */
export function ownQueue(page: Page): Locator {
  return page.getByRole('button', { name: 'Your Queue' });
}

export async function bookOn(page: Page, queue: string): Promise<void> {
  await page.getByRole('listitem').getByRole('button', { name: queue }).click();
  await page.getByRole('button', { name: 'Book On', exact: true }).click();
  await expect(ownQueue(page)).toContainText(queue);
}
