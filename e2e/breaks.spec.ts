import { alert, bookOn, chooseAction, logIn, ok, ownQueue, startShift } from './driver.ts';
import { beginRide, pass } from './ride.ts';
import { expect, shoot, test } from './road.ts';

test.describe('in the morning', () => {
  test.use({ timezoneId: 'UTC' });

  test('takes the driver back to the place on the queue after a short break', async ({ fleet, page }) => {
    // Just after midnight, the driver's session ends at noon.
    await beginRide(page, new Date().setUTCHours(10, 0, 0, 0));
    await logIn(page);
    await startShift(page);
    await bookOn(page, 'Centre');
    await fleet.moveUp();
    await expect(ownQueue(page)).toContainText('Your Position 3');
    await fleet.skip();

    await chooseAction(page, 'Take a break');
    await page.getByRole('radio', { name: 'Short Break' }).click();
    await shoot(page, 'break');
    await ok(page).click();
    await expect(page.getByText('Short Break: 10 minutes remaining')).toBeVisible();
    await expect(ownQueue(page)).toBeHidden();
    await pass(page, 9 * 60);
    await expect(page.getByText('Short Break: 1 minute remaining')).toBeVisible();
    await shoot(page, 'home-on-break');
    await fleet.expectNone('BON', 0);

    await pass(page, 60);
    await fleet.take('BON', { body: { QI: 4, QP: '3' } });
    await expect(alert(page)).toContainText(
      /Your break has finished\. You can take your next short break at 10:4\d\./,
    );
    await ok(page).click();
    await expect(ownQueue(page)).toContainText('Your Position 3');
    await chooseAction(page, 'Take a break');
    await expect(page.getByText(/Your next Short Break can be at 10:4\d/)).toBeVisible();
  });
});

test('keeps the driver in the sin bin over a restart, until the time is up or the control centre has work', async ({
  fleet,
  page,
}) => {
  await beginRide(page);
  await logIn(page);
  await startShift(page);
  await expect(ownQueue(page)).toBeVisible();
  await fleet.sinBin(30, { reason: 'late' });
  await expect(alert(page)).toContainText(
    'The Control Centre has put you in Sin Bin for 30 Min because: late',
  );
  await ok(page).click();
  await expect(ownQueue(page)).toBeHidden();
  await page.getByRole('button', { name: 'Shift', exact: true }).click();
  await expect(page.getByRole('button', { name: 'Finish Shift' })).toBeVisible();
  await expect(page.getByRole('button', { name: /^(Take a break|Book On)$/ })).toBeHidden();
  await shoot(page, 'home-sin-bin');

  await page.reload();
  await logIn(page);
  await fleet.skip();
  await startShift(page);
  expect(await fleet.take('DS')).toHaveProperty('body.SBE');
  await pass(page, 10);
  await expect(page.getByText('Sin Bin time left')).toBeVisible();
  await expect(alert(page)).toBeHidden();
  await fleet.expectNone('DS', 0);

  await fleet.bookOn(4, { reason: 'School run' });
  for (const text of ['You have been taken out of the Sin Bin', 'School run']) {
    await alert(page).filter({ hasText: text }).getByRole('button', { name: 'Ok' }).click();
  }
  await expect(ownQueue(page)).toContainText('Centre');
  await fleet.take('DS', { body: { QI: 4 } });
  await fleet.expectNone('BON', 0);
});
