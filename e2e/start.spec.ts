import { expect, shoot, test } from './road.ts';

test('opens from the address of the fleet, without an error', async ({ page, pageErrors }) => {
  await page.goto('/');
  await expect(page.locator('ion-content')).toBeVisible();
  await shoot(page, 'start');
  expect(pageErrors).toEqual([]);
});
