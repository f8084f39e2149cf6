/*
 * Pins down how a charge formula prices a quantity and how amounts are rounded to an interval.
 * Well-formed formulas must give their amount without a malformed report; broken ones must still
 * give an amount and pass on the unread text. Amounts are compared exactly, so a binary rounding
 * error would fail a row.
 */
import { ChargeRounding } from '../../jobs/model/charge';
import { execFormula, FormulaFormat, round } from './charge-formula';

const { NONE, ROUND, CEILING, FLOOR } = ChargeRounding;
const point: FormulaFormat = { decimalSeparator: '.', fieldSeparator: ',' };
const comma: FormulaFormat = { decimalSeparator: ',', fieldSeparator: ')' };

describe('execFormula', () => {
  const mileage = '2.60,1,0/0.20,0.2,0/*';

  // With mileage, 2.35 pays 2.60 for the first 1, and the remaining 1.35 starts seven steps of 0.2
  // at 0.20 each, giving 4. A quantity that rounds to zero at four places still costs the first
  // delta, but a negative one costs nothing.
  it.each([
    [mileage, 0, 2.6],
    [mileage, 0.00004, 2.6],
    [mileage, 0.5, 2.6],
    [mileage, 1.01, 2.8],
    [mileage, 2.35, 4],
    [mileage, -1, 0],
    ['1,1,0/3*0.5,1,0.1', 5, 3.6],
    ['1,1,0/-2*0.5,1,0.1', 5, 1.6],
    ['1,1,0/0*', 5, 5],
    ['0,0,0.35', 12.5, 4.375],
    ['2,0,1/*', 3, 5],
    ['3.5', 4, 3.5],
    [' 1, 2,0/ 3* 1,1,0', 7, 4],
    ['1-2,0,2', 3, 6],
    [undefined, 2.34567, 2.3457],
    [' ', -2, -2],
  ])('%s of %d is %d', (formula, quantity, amount) => {
    const reportMalformed = vi.fn();
    expect(execFormula(formula, quantity, point, reportMalformed)).toBe(amount);
    expect(reportMalformed).not.toHaveBeenCalled();
  });

  it('reads the numbers of other countries', () => {
    expect(execFormula('2,60)1)0/0,20)0,2)0/*', 2.35, comma, vi.fn())).toBe(4);
  });

  // Fields read before the bad character are kept: 1,x,2 still charges its delta of 1.
  it.each([
    ['1,x,2', point, 1, 'x,2'],
    ['1,0,2;/1,1,0', point, 1, ';'],
    ['1.5)0)2', comma, 0, '.5)0)2'],
  ])('ends a segment where %s is malformed, and says so', (formula, format, amount, rest) => {
    const reportMalformed = vi.fn();
    expect(execFormula(formula, 3, format, reportMalformed)).toBe(amount);
    expect(reportMalformed).toHaveBeenCalledWith(rest);
  });
});

describe('round', () => {
  // The row for -0.001 needs a plain 0, because toBe tells 0 from -0.
  it.each([
    [2.675, 0.01, ROUND, 2.68],
    [-2.675, 0.01, ROUND, -2.68],
    [4.32, 0.05, CEILING, 4.35],
    [-4.32, 0.05, CEILING, -4.3],
    [4.38, 0.1, FLOOR, 4.3],
    [-4.38, 0.1, FLOOR, -4.4],
    [-0.001, 0.01, ROUND, 0],
    [4.321, 0, CEILING, 4.321],
    [4.321, 1, NONE, 4.321],
  ])('%d to %d by rule %i gives %d', (value, interval, type, expected) => {
    expect(round(value, { interval, type })).toBe(expected);
  });
});
