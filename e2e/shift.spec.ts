import { bookOn, finishShift, logIn, ownQueue, startShift } from './driver.ts';
import { expect, shoot, test } from './road.ts';

test('takes a driver through a shift without work, and on with it after a restart', async ({
  fleet,
  page,
  pageErrors,
}) => {
  await logIn(page);
  await expect(page.getByRole('main')).toContainText(/Alex Morgan.*City Cars/);
  await shoot(page, 'home-signed-off');

  await startShift(page);
  expect(await fleet.take('SON')).toMatchObject({ body: { REG: 'AB12 CDE' } });
  await expect(ownQueue(page)).toContainText('Station');

  await bookOn(page, 'Harbour');
  expect(await fleet.take('BON')).toMatchObject({ body: { QI: 7 } });
  await expect(ownQueue(page)).toContainText('Your Position 2');
  await fleet.moveUp();
  await expect(ownQueue(page)).toContainText('Your Position 1');
  await shoot(page, 'home-waiting');

  // The phone keeps who the driver is, but neither the password nor the shift.
  await page.reload();
  await expect(page.getByRole('main')).toContainText('Alex Morgan');
  await logIn(page);
  await startShift(page);
  await fleet.take('SON');
  await expect(ownQueue(page)).toContainText('Your Position');

  await finishShift(page);
  await fleet.take('SOF');
  expect((await fleet.state()).shifts).toEqual([]);
  expect(pageErrors).toEqual([]);
});
