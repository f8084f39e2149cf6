import type { Corners, Point, Size } from './quadrilateral';

/** The largest rectangle of a shape (its width by its height) that fits into another one. */
export function largestWithin({ width, height }: Size, shape: number): Size {
  return width / height > shape ? { width: height * shape, height } : { width, height: width / shape };
}

/** The same in whole pixels. What falls short of one by a rounding error is whole. */
export function pixelsWithin(size: Size, shape: number): Size {
  const { width, height } = largestWithin(size, shape);
  const whole = (length: number): number => Math.max(1, Math.floor(length + 0.001));
  return { width: whole(width), height: whole(height) };
}

/** After so many quarter turns. */
export function turnedSize({ width, height }: Size, turns: number): Size {
  return turns % 2 ? { width: height, height: width } : { width, height };
}

/** The shape of the rectangle around a selection, on a picture that is shown in another shape than its own. */
export function selectionShape(corners: Corners, picture: Size, shown: Size): number {
  const span = (places: readonly number[]): number => Math.max(...places) - Math.min(...places);
  const width = (span(corners.map(({ x }) => x)) / picture.width) * shown.width;
  const height = (span(corners.map(({ y }) => y)) / picture.height) * shown.height;
  return width / height;
}

export type Stretch = 'taller' | 'shorter' | 'wider' | 'narrower';

/** One step, by a twentieth of the room that there is. Where there is no more room, the other side gives way. */
export function stretched({ width, height }: Size, way: Stretch, room: Size): Size {
  const least = 5;
  const stepX = room.width / 20;
  const stepY = room.height / 20;
  const narrower = width - stepX > least ? width - stepX : width;
  const shorter = height - stepY > least ? height - stepY : height;
  switch (way) {
    case 'wider':
      return width < room.width
        ? { width: Math.min(width + stepX, room.width), height }
        : { width, height: shorter };
    case 'taller':
      return height < room.height
        ? { width, height: Math.min(height + stepY, room.height) }
        : { width: narrower, height };
    case 'narrower':
      return { width: narrower, height };
    case 'shorter':
      return { width, height: shorter };
  }
}

/** Draws a picture over an area from the top left, after so many quarter turns to the right. */
export function drawTurned(
  context: CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D,
  picture: CanvasImageSource,
  turns: number,
  { width, height }: Size = context.canvas,
): void {
  const target = turnedSize({ width, height }, turns);
  // What shines through a picture is paper.
  context.fillStyle = 'white';
  context.fillRect(0, 0, width, height);
  context.save();
  context.translate(width / 2, height / 2);
  context.rotate((turns * Math.PI) / 2);
  context.drawImage(picture, -target.width / 2, -target.height / 2, target.width, target.height);
  context.restore();
}

/** To draw on in a worker. */
export function surface({ width, height }: Size): OffscreenCanvasRenderingContext2D {
  const canvas = new OffscreenCanvas(Math.max(1, Math.round(width)), Math.max(1, Math.round(height)));
  return canvas.getContext('2d', { willReadFrequently: true }) as OffscreenCanvasRenderingContext2D;
}

export function pixelsOf(
  picture: ImageBitmap,
  { x, y, width, height }: Point & Size = { x: 0, y: 0, width: picture.width, height: picture.height },
): ImageData {
  const context = surface({ width, height });
  context.drawImage(picture, -x, -y);
  return context.getImageData(0, 0, width, height);
}
