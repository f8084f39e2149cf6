import { NotificationChannel } from './notification-channel';

it('gives each channel ids of its own, which come round again', () => {
  const { JOB, CHAT } = NotificationChannel;
  const ids = Array.from({ length: 65_535 }, () => JOB.nextId());
  expect(new Set(ids).size).toBe(65_535);
  expect([Math.min(...ids), Math.max(...ids)]).toEqual([4097, 4096 + 65_535]);
  expect(JOB.nextId()).toBe(ids[0]);
  expect(CHAT.nextId()).toBeGreaterThan(8192);
});
