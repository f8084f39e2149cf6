import { amountWithUnits, plainAmount, readAmount } from './amount-text';

describe('an amount', () => {
  it.each([
    ['12.5', 12.5],
    [' 12,5 ', 12.5],
    ['1,250', 1250],
    ['1,250.75', 1250.75],
    ['1.250,75', 1250.75],
    ['1 250,5', 1250.5],
    ['0.125', 0.125],
    ['1.125', 1.125],
    ['7.', 7],
    ['', 0],
    ['£5', NaN],
    ['1.2.3', NaN],
    ['-5', NaN],
    ['1e3', NaN],
  ])('is read from "%s"', (text, amount) => {
    expect(readAmount(text)).toBe(amount);
  });

  it.each([
    [12.5, '£', '£12.50', '12.5'],
    [1250.5, '€', '€1,250.50', '1250.5'],
    [12.5, 'miles', '12.5 miles', '12.5'],
    [0.1, undefined, '0.1', '0.1'],
  ])('of %s %s is written as %s', (amount, units, toRead, toChange) => {
    expect(amountWithUnits(amount, units)).toBe(toRead);
    expect(plainAmount(amount)).toBe(toChange);
    expect(readAmount(toChange)).toBe(amount);
  });
});
