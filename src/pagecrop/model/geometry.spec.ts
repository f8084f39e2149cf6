/*
 * Checks the plain geometry behind finding and cutting out a page: ordering and choosing corners,
 * rejecting unlikely shapes, and fitting or stretching sizes. Most of the numbers sit right on a
 * limit or in a corner case, so they pin down whether a comparison is strict and which way a value
 * is rounded. The two helpers below only convert between pairs of numbers and points; no image
 * library is loaded.
 */
import { selectionShape, Stretch, stretched, pixelsWithin } from './picture-shape';
import {
  areaAround,
  Corners,
  couldBePage,
  getCornerPoints,
  getDefaultPolygonPoints,
  getRotatedRectPoints,
  isPolygonAreaSmall,
  orderPoints,
} from './quadrilateral';

/**
 * The cast also lets through lists that are not four long, such as the three places given to
 * `getCornerPoints`.
 */
const corners = (...places: readonly [number, number][]) =>
  places.map(([x, y]) => ({ x, y })) as unknown as Corners;
/**
 * Adding 0 turns -0 into 0, which `toEqual` would tell apart.
 */
const rounded = (points: Corners) => points.map(({ x, y }) => [Math.round(x) + 0, Math.round(y) + 0]);

describe('the corners of a page', () => {
  it.each([
    ['dragged over each other', corners([90, 95], [5, 90], [10, 10], [100, 0])],
    ['of a square', corners([100, 100], [0, 0], [100, 0], [0, 100])],
  ])('are put in order when they are %s', (_, points) => {
    const [topLeft, topRight, bottomRight, bottomLeft] = orderPoints(points);
    expect(topLeft.x + topLeft.y).toBeLessThan(30);
    expect(bottomRight.x + bottomRight.y).toBeGreaterThan(180);
    expect(topRight.x).toBeGreaterThan(topRight.y);
    expect(bottomLeft.x).toBeLessThan(bottomLeft.y);
  });

  it.each([
    [0, { width: 40, height: 20 }],
    [90, { width: 20, height: 40 }],
    [-90, { width: 20, height: 40 }],
    [180, { width: 40, height: 20 }],
  ])('are the same for a rectangle at %i degrees, whichever side is its width', (angle, size) => {
    // Every row comes down to 90 degrees with width 20 and height 40: at 0 one quarter turn is
    // added and the sides swap, at -90 two are added and they stay.
    const points = getRotatedRectPoints({ center: { x: 50, y: 50 }, size, angle });
    expect(rounded(points)).toEqual([
      [30, 40],
      [70, 40],
      [70, 60],
      [30, 60],
    ]);
  });

  it('come from the rectangle around a polygon where that has none', () => {
    // Both (10, 10) and (30, 30) lie to the top left of the middle, and the farther one wins.
    // Nothing lies to the bottom right, so the rectangle gives (90, 90).
    const threeCorners = corners([10, 10], [30, 30], [90, 12], [11, 88]);
    const around = { center: { x: 50, y: 50 }, size: { width: 80, height: 80 }, angle: 0 };
    expect(rounded(getCornerPoints(threeCorners, around))).toEqual([
      [10, 10],
      [90, 12],
      [90, 90],
      [11, 88],
    ]);
  });

  it.each([
    ['a sheet', 100, 140, true],
    ['a strip', 500, 100, false],
    ['a speck', 20, 20, false],
    ['a small thing', 21, 21, true],
  ])('are looked for on %s', (_, width, height, isPage) => {
    const sheet = getDefaultPolygonPoints({ width, height });
    // Both limits are exclusive: 500 / 100 is exactly 5, and sides of 20 are not longer than 20
    // pixels.
    expect(couldBePage(sheet, sheet, 1)).toBe(isPage);
  });

  it('hold too little below a twentieth of the picture', () => {
    const sheet = getDefaultPolygonPoints({ width: 10, height: 5 });
    // The sheet covers 50. A twentieth of 100 x 10 is 50 as well, which is still enough; of 100 x
    // 10.1 it is 50.5.
    expect(isPolygonAreaSmall(sheet, { width: 100, height: 10 })).toBe(false);
    expect(isPolygonAreaSmall(sheet, { width: 100, height: 10.1 })).toBe(true);
  });
});

describe('the shape of a picture', () => {
  it.each([
    [1, [1000, 1000]],
    [0.25, [500, 2000]],
    [0.5, [1000, 2000]],
  ])('is %d in as many pixels as there are', (shape, [width, height]) => {
    expect(pixelsWithin({ width: 1000, height: 2000 }, shape)).toEqual({ width, height });
  });

  it('is that of the selection as the screen shows it', () => {
    const selection = corners([100, 100], [300, 120], [310, 500], [110, 480]);
    const picture = { width: 1000, height: 1000 };
    // The selection spans 210 by 400 of 1000, shown as 42 by 40, hence 1.05.
    expect(selectionShape(selection, picture, { width: 200, height: 100 })).toBeCloseTo((210 / 400) * 2);
  });

  it.each<[Stretch, number, number, number, number]>([
    ['wider', 100, 100, 110, 100],
    ['wider', 200, 100, 200, 85],
    ['taller', 100, 100, 100, 115],
    ['taller', 100, 300, 90, 300],
    ['narrower', 100, 100, 90, 100],
    ['narrower', 15, 100, 15, 100],
    ['shorter', 100, 100, 100, 85],
  ])('gets %s by a step from %i x %i', (way, width, height, newWidth, newHeight) => {
    // Steps are 10 across and 15 down. A width of 15 stays, since 5 would not be above the least
    // length.
    const room = { width: 200, height: 300 };
    expect(stretched({ width, height }, way, room)).toEqual({ width: newWidth, height: newHeight });
  });
});

// Two pixels are added around the rounded places, then cut off at the picture's edge: 5.5 becomes
// 3, and 60 becomes 62, so the width is 59.
it.each([
  [corners([10, 20], [50.5, 15.2], [60, 90], [5.5, 80]), { x: 3, y: 13, width: 59, height: 79 }],
  [corners([0, 0], [100, 0], [100, 98], [-1, 98]), { x: 0, y: 0, width: 100, height: 100 }],
])('takes the part of a picture that holds a page: %o', (page, area) =>
  expect(areaAround(page, { width: 100, height: 100 })).toEqual(area),
);
