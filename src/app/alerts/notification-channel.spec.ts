import { NotificationChannel } from './notification-channel';

it('gives each channel ids of its own, which come round again', () => {
  const { JOB, CHAT } = NotificationChannel;
  expect(JOB.nextId()).toBe(4097);
  for (let id = 2; id < 65_535; id++) {
    JOB.nextId();
  }
  expect(JOB.nextId()).toBe(4096 + 65_535);
  expect(JOB.nextId()).toBe(4097);
  expect(CHAT.nextId()).toBe(8193);
});
