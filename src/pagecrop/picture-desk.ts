import { findPage } from './find-page';
import { ImageLibrary, loadImageLibrary, withKept } from './image-library';
import { drawTurned, pixelsWithin, turnedSize } from './model/picture-shape';
import { Corners, getDefaultPolygonPoints, orderPoints, Size } from './model/quadrilateral';

/** A picture as the screen shows it. */
export interface Preview extends Size {
  /** With fewer pixels than `width` and `height` tell of. */
  readonly picture: ImageBitmap;
}

/** Enough for the screen of a phone, and to look at it closely. */
const previewLength = 1200;
/** A page is found as well on a small picture, and much sooner. */
const searchLength = 1000;
/** How many rows are straightened at a time: a whole photograph takes 50 MB, which a phone may not have twice. */
const stripHeight = 256;

/**
 * Works on one photograph with all its pixels, in a worker: the screen would stand still meanwhile. `turns` are the
 * quarter turns to the right at which the driver sees it, and corners are places on it as it is then.
 */
export class PictureDesk {
  private original?: Blob;
  private source?: ImageBitmap;
  private cv?: ImageLibrary;

  async open(address: string): Promise<Preview> {
    this.original = await (await fetch(address)).blob();
    return this.restore();
  }

  /** Begins again with the picture as it was opened. */
  async restore(): Promise<Preview> {
    return this.show(await createImageBitmap(this.original as Blob));
  }

  async loadImageLibrary(): Promise<void> {
    this.cv = await loadImageLibrary();
  }

  /** Those of the page on the picture, or of the whole picture. */
  findCorners(turns: number): Corners {
    const size = turnedSize(this.picture, turns);
    const scale = Math.min(1, searchLength / Math.max(size.width, size.height));
    const context = surface({ width: size.width * scale, height: size.height * scale });
    drawTurned(context, this.picture, turns);
    const { width, height } = context.canvas;
    const page = findPage(this.library, context.getImageData(0, 0, width, height), scale);
    const corners = page?.map(({ x, y }) => ({ x: x / scale, y: y / scale })) as Corners | undefined;
    return orderPoints(corners ?? getDefaultPolygonPoints(size));
  }

  /** Makes what lies between the corners the whole picture, a rectangle of the given shape. */
  straighten(turns: number, corners: Corners, shape: number): Preview {
    const cv = this.library;
    const size = turnedSize(this.picture, turns);
    const target = pixelsWithin(size, shape);
    const context = surface(target);
    const points = (of: Corners, top = 0): number[] => of.flatMap(({ x, y }) => [x, y - top]);
    withKept((keep) => {
      const source = keep(cv.matFromImageData(this.pixels(turns, size)));
      const from = keep(cv.matFromArray(4, 1, cv.CV_32FC2, points(orderPoints(corners))));
      const strip = keep(new cv.Mat());
      for (let top = 0; top < target.height; top += stripHeight) {
        withKept((keepForStrip) => {
          const to = points(getDefaultPolygonPoints(target), top);
          const transform = keepForStrip(
            cv.getPerspectiveTransform(from, keepForStrip(cv.matFromArray(4, 1, cv.CV_32FC2, to))),
          );
          cv.warpPerspective(source, strip, transform, new cv.Size(target.width, stripHeight));
          const pixels = new Uint8ClampedArray(strip.data);
          context.putImageData(new ImageData(pixels, target.width, stripHeight), 0, top);
        });
      }
    });
    return this.show(context.canvas.transferToImageBitmap());
  }

  /** The picture in the given shape as the data address of a JPEG. */
  async save(turns: number, shape: number): Promise<string> {
    const context = surface(pixelsWithin(turnedSize(this.picture, turns), shape));
    drawTurned(context, this.picture, turns);
    const picture = await context.canvas.convertToBlob({ type: 'image/jpeg' });
    return new Promise((resolve, reject) => {
      const reader = new FileReader();
      reader.onload = () => resolve(reader.result as string);
      reader.onerror = () => reject(reader.error ?? new Error('The picture cannot be read'));
      reader.readAsDataURL(picture);
    });
  }

  private get picture(): ImageBitmap {
    return required(this.source, 'picture');
  }

  private get library(): ImageLibrary {
    return required(this.cv, 'image library');
  }

  private show(source: ImageBitmap): Preview {
    this.source?.close();
    this.source = source;
    const { width, height } = source;
    const scale = Math.min(1, previewLength / Math.max(width, height));
    const context = surface({ width: width * scale, height: height * scale });
    context.imageSmoothingQuality = 'high';
    drawTurned(context, source, 0);
    return { width, height, picture: context.canvas.transferToImageBitmap() };
  }

  private pixels(turns: number, { width, height }: Size): ImageData {
    const context = surface({ width, height });
    drawTurned(context, this.picture, turns);
    return context.getImageData(0, 0, width, height);
  }
}

function required<T>(part: T | undefined, name: string): T {
  if (!part) {
    throw new Error(`There is no ${name} yet`);
  }
  return part;
}

function surface({ width, height }: Size): OffscreenCanvasRenderingContext2D {
  const canvas = new OffscreenCanvas(Math.max(1, Math.round(width)), Math.max(1, Math.round(height)));
  return canvas.getContext('2d', { willReadFrequently: true }) as OffscreenCanvasRenderingContext2D;
}
