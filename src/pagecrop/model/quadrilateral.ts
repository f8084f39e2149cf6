/** A place on a picture, in its pixels from the top left. */
export interface Point {
  readonly x: number;
  readonly y: number;
}

export interface Size {
  readonly width: number;
  readonly height: number;
}

/** Top left, top right, bottom right, bottom left. */
export type Corners = readonly [Point, Point, Point, Point];

/** A rectangle that may lie askew. */
export interface RotatedRect {
  readonly center: Point;
  readonly size: Size;
  /** In degrees. */
  readonly angle: number;
}

export function distance(one: Point, other: Point): number {
  return Math.hypot(one.x - other.x, one.y - other.y);
}

export function getDefaultPolygonPoints({ width, height }: Size): Corners {
  return [
    { x: 0, y: 0 },
    { x: width, y: 0 },
    { x: width, y: height },
    { x: 0, y: height },
  ];
}

/** Where a perspective, a matrix of three rows, puts a place. */
export function transformed(
  { x, y }: Point,
  [a, b, c, d, e, f, g, h, i]: ArrayLike<number> & Iterable<number>,
): Point {
  const depth = g * x + h * y + i;
  return { x: (a * x + b * y + c) / depth, y: (d * x + e * y + f) / depth };
}

/** The part of a picture that holds these places, with the pixels beside them. */
export function areaAround(places: readonly Point[], { width, height }: Size): Point & Size {
  const range = (positions: readonly number[], length: number): [number, number] => [
    Math.max(0, Math.floor(Math.min(...positions)) - 2),
    Math.min(length, Math.ceil(Math.max(...positions)) + 2),
  ];
  const [left, right] = range(
    places.map(({ x }) => x),
    width,
  );
  const [top, bottom] = range(
    places.map(({ y }) => y),
    height,
  );
  return { x: left, y: top, width: right - left, height: bottom - top };
}

/** Whichever way the corners were dragged: the two on the left first, then the two on the right. */
export function orderPoints(points: Corners): Corners {
  const byX = [...points].sort((one, other) => one.x - other.x);
  const byY = (one: Point, other: Point): number => one.y - other.y;
  const [topLeft, bottomLeft] = byX.slice(0, 2).sort(byY);
  const [topRight, bottomRight] = byX.slice(2).sort(byY);
  return [topLeft, topRight, bottomRight, bottomLeft];
}

/** Such a thing is no page: below a twentieth of the picture. */
export function isPolygonAreaSmall(points: Corners, { width, height }: Size): boolean {
  const doubled = points.reduce((sum, { x, y }, index) => {
    const next = points[(index + 1) % points.length];
    return sum + x * next.y - next.x * y;
  }, 0);
  return Math.abs(doubled) / 2 < 0.05 * width * height;
}

/** The corners in the order of `Corners`, whichever of its sides an image library calls the width. */
export function getRotatedRectPoints({ center, size, angle }: RotatedRect): Corners {
  const quarters = Math.ceil((45 - angle) / 90);
  const { width, height } = quarters % 2 ? { width: size.height, height: size.width } : size;
  const radians = ((angle + quarters * 90) * Math.PI) / 180;
  const a = Math.sin(radians) / 2;
  const b = Math.cos(radians) / 2;
  const corner = (alongHeight: number, alongWidth: number): Point => ({
    x: center.x + alongHeight * a * height + alongWidth * b * width,
    y: center.y - alongHeight * b * height + alongWidth * a * width,
  });
  return [corner(-1, -1), corner(1, -1), corner(1, 1), corner(-1, 1)];
}

/**
 * The vertices that lie farthest out in each direction from the middle of the rectangle around a polygon. Where there
 * is none, the rectangle's own corner stands in.
 */
export function getCornerPoints(polygon: readonly Point[], around: RotatedRect): Corners {
  const { center } = around;
  const [topLeft, topRight, bottomRight, bottomLeft] = getRotatedRectPoints(around);
  const farthest = (toRight: number, toBottom: number, standIn: Point): Point =>
    polygon
      .filter(({ x, y }) => Math.sign(x - center.x) === toRight && Math.sign(y - center.y) === toBottom)
      .reduce<Point | undefined>(
        (best, point) => (best && distance(best, center) >= distance(point, center) ? best : point),
        undefined,
      ) ?? standIn;
  return [
    farthest(-1, -1, topLeft),
    farthest(1, -1, topRight),
    farthest(1, 1, bottomRight),
    farthest(-1, 1, bottomLeft),
  ];
}

/** Whether it could be a page: neither a strip nor a speck. */
export function couldBePage(polygon: readonly Point[], corners: Corners, pixel: number): boolean {
  const xs = polygon.map(({ x }) => x);
  const ys = polygon.map(({ y }) => y);
  const shape = (Math.max(...xs) - Math.min(...xs)) / (Math.max(...ys) - Math.min(...ys));
  return (
    shape > 0.2 &&
    shape < 5 &&
    corners.every((corner, index) => distance(corner, corners[(index + 1) % 4]) > 20 * pixel)
  );
}
