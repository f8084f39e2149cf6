import { isValidTicketNum } from './ticket-check';

const hour = 3_600_000;
const scheme = {
  epoch: '2000-01-01T00:00',
  weights: [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 19, 0],
};
/** 123456 hours after the epoch: 1 + 4 + 9 + 16 + 25 + 36 = 91, and 7 for each 1 that follows. */
const start = new Date(scheme.epoch).getTime() + 123_456 * hour;

describe('the number of a ticket', () => {
  it.each([
    [-1.1, false],
    [-1, true],
    [0, true],
    [3.9, true],
    [4, false],
  ])('is good %s hours after it was made: %s', (hours, isValid) => {
    expect(isValidTicketNum('198', start + hours * hour, 3, scheme)).toBe(isValid);
  });

  it.each([
    ['199', false],
    // 91 + 0 * 7 + 1 * 8
    ['0199', true],
    ['98', false],
    ['', false],
    // The weights begin anew after 20 digits: 91 + 7 + 19 * 1 for the 13th and 1 for the 15th more.
    [`1${'0'.repeat(11)}101${'18'}`, true],
  ])('%s has the right check digits: %s', (ticketNum, isValid) => {
    expect(isValidTicketNum(ticketNum, start, 3, scheme)).toBe(isValid);
  });

  it('is never good in a build that knows no scheme', () => {
    expect(isValidTicketNum('198', start, 3, { epoch: '', weights: [] })).toBe(false);
  });
});
