import type { Page } from '@playwright/test';

import { alert, chooseAction, logIn, startShift } from './driver.ts';
import { takeJob, turnMapOn, waitForWork } from './job.ts';
import { becomePhone, phoneAtHand, willSay } from './phone.ts';
import { expect, shoot, test } from './road.ts';

const field = (page: Page) => page.getByRole('textbox', { name: 'Message..' });
const newMessage = (page: Page) => page.getByRole('button', { name: 'New Message', exact: true });
const dismiss = (page: Page) => page.getByText('Dismiss 00:');

async function openConversation(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('button', { name: 'Messages' }).click();
  await expect(page.getByText('Can you work the late shift on Friday?')).toBeVisible();
}

/** Where a text of the conversation stands on the screen. */
async function placeOf(page: Page, text: string): Promise<number> {
  return (await page.getByText(text).first().boundingBox())?.y ?? NaN;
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

  // The driver reads what was written long ago: nothing moves that.
  await page.getByText('Good morning.').first().scrollIntoViewIfNeeded();
  await fleet.take('driverRetrieve', { body: { searchForward: false } });
  await expect(page.getByText('Good morning.')).toHaveCount(14);
  const place = await placeOf(page, 'Good morning.');
  await fleet.chat('The airport queue is short of cars.');
  await expect(newMessage(page)).toBeVisible();
  expect(await placeOf(page, 'Good morning.')).toBeCloseTo(place, 0);
  await shoot(page, 'new-message');
  await newMessage(page).click();
  await expect(page.getByText('The airport queue is short of cars.')).toBeInViewport();
  await expect(newMessage(page)).toBeHidden();

  expect(pageErrors).toEqual([]);

  // What could not be sent is still there, also after a look at another page.
  await fleet.disturb({ name: 'driverSend', status: 500 });
  await field(page).fill('Back in ten minutes');
  await field(page).press('Enter');
  await expect(page.getByText('Message not sent. Please try again')).toBeVisible();
  await page.getByRole('button', { name: 'Back' }).click();
  await openConversation(page);
  await expect(field(page)).toHaveValue('Back in ten minutes');
});

test('shows what is new above everything, and keeps it until it is read', async ({ fleet, page }) => {
  await fleet.configure({ JOT: 120 });
  await logIn(page);
  await startShift(page);
  await fleet.broadcast('Road closed at the bridge');
  await expect(alert(page)).toContainText('Road closed at the bridge');
  await shoot(page, 'broadcast');

  await fleet.offer();
  const start = page.getByRole('button', { name: 'START RIDE' });
  await expect(start).toBeVisible();
  await shoot(page, 'broadcast-over-offer');
  await page.getByRole('button', { name: 'REJECT' }).click();
  await expect(start).toBeHidden();
  await dismiss(page).click();
  await expect(alert(page)).toBeHidden();

  // It comes up under a finger, for as long as the test wants.
  const rising = await page.addStyleTag({
    content: 'app-top-dialog > * { animation-duration: 3600s !important }',
  });
  await fleet.broadcast('Heavy rain from noon on');
  await expect(alert(page)).toContainText('Heavy rain from noon on');
  await page.mouse.click(100, 100);
  await expect(alert(page)).toBeVisible();
  await rising.evaluate((style: HTMLStyleElement) => style.remove());
  await dismiss(page).click({ trial: true });
  await page.mouse.click(100, 100);
  await expect(alert(page)).toBeHidden();
  await fleet.chat('Please call the office.');
  await expect(alert(page)).toContainText('Please call the office.');
  await dismiss(page).click({ trial: true });
  await page.mouse.click(100, 100);
  await page.getByRole('button', { name: 'Shift' }).click();
  await shoot(page, 'unread-messages');
  await page.getByRole('button', { name: 'Mark all as read' }).click();
  await expect(page.getByLabel('unread messages')).toHaveCount(0);
});

test('calls for help unless the driver says no, whatever comes in between', async ({ fleet, page }) => {
  await fleet.configure({ ACE: 'Y', EQT: 6 });
  await logIn(page);
  await startShift(page);
  await chooseAction(page, 'SOS');
  await expect(alert(page)).toContainText('Is this a real Emergency?');
  await fleet.offer();
  await expect(page.getByRole('button', { name: 'REJECT' })).toBeVisible();
  await shoot(page, 'emergency-over-offer');
  await page.getByRole('button', { name: 'No', exact: true }).click();
  await page.getByRole('button', { name: 'REJECT' }).click();
  await fleet.expectNone('EM', 7000);

  await chooseAction(page, 'SOS');
  await expect(alert(page)).toBeVisible();
  await fleet.link('down', 7000);
  await expect(alert(page)).toBeHidden();
  await fleet.take('EM');

  // On a large phone, "Yes" comes up under the finger that hammers on the button.
  await page.setViewportSize({ width: 412, height: 915 });
  await page.getByRole('button', { name: 'Shift', exact: true }).click();
  const sos = await page.getByRole('button', { name: 'SOS' }).boundingBox();
  for (let tap = 0; tap < 8; tap++) {
    await page.touchscreen.tap(310, (sos?.y ?? 0) + 30);
    await page.waitForTimeout(100);
  }
  await fleet.take('EM', { timeoutMs: 3000 });
});

test('calls for help from a job by one tap, whatever the control centre has to say', async ({
  fleet,
  page,
}) => {
  await fleet.configure({ ACE: 'Y' });
  await turnMapOn(page);
  await waitForWork(page);
  await takeJob(page, fleet, 'cash');
  const messages = page.getByRole('button', { name: 'Messages' });
  const sos = page.getByRole('button', { name: 'SOS' });
  /** Through whatever lies over it. */
  const callForHelp = async () => {
    const { x = 0, y = 0 } = (await sos.boundingBox()) ?? {};
    await page.mouse.click(x + 10, y + 10);
    await expect(alert(page)).toContainText('Is this a real Emergency?');
  };
  await messages.dblclick({ delay: 100 });
  await expect(page.getByText('No new Messages')).toBeVisible();
  await shoot(page, 'no-messages');
  // What follows at once still belongs to the double tap.
  await page.waitForTimeout(400);
  await page.mouse.click(5, 300);
  await expect(page.getByText('No new Messages')).toBeHidden();

  await fleet.broadcast('Road closed at the bridge');
  await dismiss(page).click({ trial: true });
  await shoot(page, 'broadcast-on-job');
  await callForHelp();
  await fleet.chat('Please call the office.');
  await expect(dismiss(page)).toBeVisible();
  await shoot(page, 'emergency-over-message');
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  await fleet.take('EM');
  await dismiss(page).click({ trial: true });
  await page.mouse.click(5, 300);
  await expect(dismiss(page)).toBeHidden();

  await messages.click();
  await expect(page.getByRole('button', { name: 'Mark all as read' })).toBeVisible();
  await callForHelp();
  await fleet.link('down');
  await expect(page.getByText('Connection Error')).toBeVisible();
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  await expect(page.getByText('Message not sent')).toBeVisible();
  await shoot(page, 'emergency-not-sent');
  // The toast is there for longer.
  await sos.click({ trial: true, timeout: 2500 });
});

test('lets no message go unnoticed that an offer covers', async ({ fleet, page }) => {
  await fleet.configure({ JOT: 120 });
  await logIn(page);
  await startShift(page);
  await openConversation(page);
  await fleet.offer();
  const reject = page.getByRole('button', { name: 'REJECT' });
  await expect(reject).toBeVisible();
  await fleet.chat('Please call the office.');
  await expect(alert(page).filter({ hasText: 'Please call the office.' })).toBeVisible();
  await shoot(page, 'message-over-offer');
  await reject.click();
  await expect(reject).toBeHidden();
  await dismiss(page).click();
  await expect(page.getByText('Please call the office.')).toBeVisible();
});

test('takes down a reply by voice', async ({ fleet, page }) => {
  await becomePhone(page);
  await page.addInitScript(() =>
    localStorage.setItem(
      'DEVICE_PREFERENCES',
      JSON.stringify({ textToSpeechEnabled: true, autoDictationReply: true }),
    ),
  );
  await logIn(page);
  await startShift(page);
  await willSay(page, 'yes please', 'I am five minutes away', 'yes');
  await fleet.chat('Where are you?');
  await expect(page.getByText('Would you like to reply?')).toBeVisible();
  await fleet.take('driverSend', { body: { text: 'I am five minutes away' } });
  await expect(async () =>
    expect((await phoneAtHand(page)).said).toEqual([
      'New message',
      'Where are you?',
      'Do you want to reply?',
      '(yes please)',
      '(I am five minutes away)',
      'Here is your message',
      'I am five minutes away',
      'Do you want to send?',
      '(yes)',
      'Your message has been sent',
    ]),
  ).toPass();

  await willSay(page, 'no');
  await fleet.chat('Any news?');
  await expect(page.getByText('Would you like to reply?')).toBeVisible();
  await shoot(page, 'dictation');
  await expect(page.getByText('Would you like to reply?')).toBeHidden();
  expect((await phoneAtHand(page)).badge).toBe(1);
});
