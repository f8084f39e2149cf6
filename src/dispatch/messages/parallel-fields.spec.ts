import { ParallelFields } from './parallel-fields';

const { align, forceNumeric, shallowCompare, split } = ParallelFields;

describe('ParallelFields', () => {
  it.each([
    ['single values', { a: 1, b: 'x' }, undefined, [{ a: 1, b: 'x' }]],
    [
      'a single value beside a list',
      { a: [1, 2], b: 'x' },
      undefined,
      [
        { a: 1, b: 'x' },
        { a: 2, b: 'x' },
      ],
    ],
    ['lists of unequal length', { a: [1, 2], b: ['x'] }, undefined, [{ a: 1, b: 'x' }, { a: 2 }]],
    ['values that are false', { a: 0, b: false, c: '' }, undefined, [{ a: 0, b: false, c: '' }]],
    ['nothing', { a: undefined, b: null, c: [] }, undefined, []],
    ['more elements than the lists have', { a: [1], b: 'x' }, 2, [{ a: 1, b: 'x' }, { b: 'x' }]],
    ['fewer elements than the lists have', { a: [1, 2] }, 1, [{ a: 1 }]],
  ])('aligns %s', (_, fields, length, records) => {
    expect(align(fields, length)).toEqual(records);
  });

  it.each([
    ['-1', -1],
    [' 12.5 ', 12.5],
    [7, 7],
    ['', 0],
    ['seven', NaN],
    ['0x10', NaN],
    [null, undefined],
    [undefined, undefined],
    [
      ['3', 4, null],
      [3, 4, undefined],
    ],
  ])('reads %j as %j', (value, number) => {
    expect(forceNumeric(value)).toEqual(number);
  });

  it('keeps the place of each run between separators', () => {
    const runs = (list: string) => split([...list], (item) => item === ' ').map((run) => run.join(''));
    expect(['', 'ab', 'ab c', ' a', 'a  b'].map(runs)).toEqual([
      [],
      ['ab'],
      ['ab', 'c'],
      ['', 'a'],
      ['a', '', 'b'],
    ]);
  });

  it.each([
    [undefined, undefined, true],
    [[], undefined, false],
    [[{ a: 1, b: NaN }], [{ a: 1, b: NaN }], true],
    [[{ a: 1 }], [{ a: 2 }], false],
    [[{ a: 1 }], [{ a: 1 }, { a: 2 }], false],
    [[{ a: 1 }], [{ a: 1, b: 2 }], false],
    [[{ a: undefined }], [{ b: undefined }], false],
    [[{ a: {} }], [{ a: {} }], false],
  ])('compares %j with %j', (a, b, same) => {
    expect(shallowCompare(a, b)).toBe(same);
  });
});
