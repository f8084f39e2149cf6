import { amountWithUnits, plainAmount, readAmount } from './amount-text';

describe('an amount', () => {
  it.each([
    ['en-GB', '12.5', 12.5],
    ['en-GB', ' 12,5 ', 12.5],
    ['en-GB', '1,250', 1250],
    ['en-GB', '1,250.75', 1250.75],
    ['de-DE', '12,5', 12.5],
    ['de-DE', '12.5', 12.5],
    ['de-DE', '1.250', 1250],
    ['fr-FR', '1 250,5', 1250.5],
    ['en-GB', '0.125', 0.125],
    ['en-GB', '7.', 7],
    ['en-GB', '', 0],
    ['en-GB', '£5', NaN],
    ['en-GB', '1.2.3', NaN],
    ['en-GB', '-5', NaN],
    ['en-GB', '1e3', NaN],
  ])('is read in %s from "%s"', (locale, text, amount) => {
    expect(readAmount(text, locale)).toBe(amount);
  });

  it.each([
    ['en-GB', 12.5, '£', '£12.50', '12.5'],
    ['de-DE', 1250.5, '€', '1.250,50\u00a0€', '1250,5'],
    ['en-GB', 12.5, 'miles', '12.5 miles', '12.5'],
    ['de-DE', 0.1, undefined, '0,1', '0,1'],
  ])('is written in %s', (locale, amount, units, toRead, toChange) => {
    expect(amountWithUnits(amount, units, locale)).toBe(toRead);
    expect(plainAmount(amount, locale)).toBe(toChange);
    expect(readAmount(toChange, locale)).toBe(amount);
  });
});
