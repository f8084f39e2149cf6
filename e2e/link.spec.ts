import { chooseAction, finishShift, logIn, ok, ownQueue, startShift } from './driver.ts';
import { expect, shoot, test } from './road.ts';

const echo = { body: { ECHO: true } };

test('replaces a link that hangs, and only that, also after a sign-off in the middle', async ({
  fleet,
  page,
}) => {
  await page.clock.install();
  const answers: string[] = [];
  page.on('websocket', (socket) =>
    socket.on('framereceived', ({ payload }) => {
      if (String(payload).startsWith('=ERSP')) {
        answers.push(String(payload));
      }
    }),
  );
  const minutes = async (count: number): Promise<void> => {
    for (let minute = 0; minute < count; minute++) {
      await page.clock.runFor(60_000);
      await fleet.take('GU', echo);
    }
  };
  const toTheEndOfTheWait = () => page.clock.runFor(15_000);
  const closes = async () => (await fleet.journal({ name: 'closed' })).length;

  await logIn(page);
  await startShift(page);
  await fleet.take('GU', echo);
  await expect.poll(() => answers.length).toBe(1);

  await fleet.lose('ERSP', 2);
  await minutes(3);
  await expect.poll(() => answers.length).toBe(2);
  await fleet.lose('ERSP', 3);
  await minutes(2);
  await toTheEndOfTheWait();
  expect(await closes()).toBe(0);

  await minutes(1);
  await toTheEndOfTheWait();
  await fleet.take('closed');
  await fleet.take('CO');

  // The next one hangs for good, until the driver gives up and begins anew.
  await fleet.link('silent');
  await minutes(2);
  await fleet.link('down');
  await page.clock.runFor(90_000);
  await finishShift(page);
  await fleet.link('up');
  await startShift(page);
  await fleet.take('SON', { body: { REG: 'AB12 CDE' } });
  await fleet.skip();
  await fleet.lose('ERSP', 4);
  await minutes(3);
  await toTheEndOfTheWait();
  await fleet.take('closed');
  await fleet.take('CO');
  expect(await fleet.journal({ name: 'CO' })).toHaveLength(2);
});

test('carries over an outage what can wait, and nothing else', async ({ fleet, page }) => {
  // Just before the usual home time, the fleet would refuse that.
  await page.clock.install({ time: new Date().setUTCHours(9) });
  await logIn(page);
  await startShift(page);
  await expect(ownQueue(page)).toContainText('Station');

  await fleet.link('down');
  const outage = page.getByText('Connection Error 1006. Attempting to reconnect');
  await expect(outage).toBeVisible();
  await shoot(page, 'home-offline');
  await page.getByRole('listitem').getByRole('button', { name: 'Harbour' }).click();
  await page.getByRole('button', { name: 'Book On', exact: true }).click();
  await expect(page.getByText('Please try again when the connection is back')).toBeVisible();
  await chooseAction(page, 'Set home time');
  await ok(page).click();
  await page.clock.runFor(5 * 60_000);

  await fleet.link('up');
  await page.clock.runFor(2_000);
  await fleet.take('CO');
  await fleet.take('GRQ');
  await expect(outage).toBeHidden();
  await expect(ownQueue(page)).toContainText('Station');
  expect(await fleet.journal({ name: 'BON' })).toEqual([]);
});
