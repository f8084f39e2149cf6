import type { Page } from '@playwright/test';

import { logIn, startShift } from './driver.ts';
import { expect, shoot, test } from './road.ts';

const field = (page: Page) => page.getByRole('textbox', { name: 'Message..' });

async function openConversation(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('button', { name: 'Messages' }).click();
  await expect(page.getByText('Can you work the late shift on Friday?')).toBeVisible();
}

test('lets driver and control centre write to each other', async ({ fleet, page, pageErrors }) => {
  await logIn(page);
  await startShift(page);
  await openConversation(page);
  await shoot(page, 'conversation');

  await field(page).fill('Hello');
  await field(page).press('Enter');
  await fleet.take('driverSend', { body: { text: 'Hello' } });
  await fleet.take('REP', { body: { MB: 'Hello' } });
  await expect(field(page)).toHaveValue('');

  const chatID = await fleet.chat('Can you take a wheelchair in the next hour?', ['Yes', 'No', 'Call me']);
  await shoot(page, 'question');
  await page.getByRole('button', { name: 'No', exact: true }).click();
  await fleet.take('driverRespond', { body: { chatID, option: 1 } });
  await fleet.take('MR', { body: { MN: String(chatID), ON: '1' } });
  await expect(page.getByRole('button', { name: 'Call me' })).toBeHidden();
  expect(pageErrors).toEqual([]);
});
