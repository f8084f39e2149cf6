import { findPage } from './find-page';
import { ImageLibrary, loadImageLibrary, withKept } from './image-library';
import { pixelsWithin, surface } from './model/picture-shape';
import { Corners, getDefaultPolygonPoints, orderPoints, Size } from './model/quadrilateral';

/** How many rows are straightened at a time: a whole photograph takes 50 MB, which a phone may not have twice. */
const stripHeight = 256;

/** Finds pages on photographs and cuts them out, with the image library. */
export class PageDesk {
  private library?: Promise<ImageLibrary>;

  /** Keeps this worker busy for a moment. */
  async load(): Promise<void> {
    await this.readLibrary();
  }

  /** Those of the page on the picture, or of the whole picture, as places on one of the given size. */
  async findCorners(picture: ImageBitmap, size: Size): Promise<Corners> {
    const cv = await this.readLibrary();
    const scale = picture.width / size.width;
    const page = findPage(cv, pixelsOf(picture), scale);
    const corners = page?.map(({ x, y }) => ({ x: x / scale, y: y / scale })) as Corners | undefined;
    return orderPoints(corners ?? getDefaultPolygonPoints(size));
  }

  /** Gives what lies between the corners as a picture of its own, a rectangle of the given shape. */
  async straighten(picture: ImageBitmap, corners: Corners, shape: number): Promise<ImageBitmap> {
    const cv = await this.readLibrary();
    const target = pixelsWithin(picture, shape);
    const context = surface(target);
    const points = (of: Corners, top = 0): number[] => of.flatMap(({ x, y }) => [x, y - top]);
    withKept((keep) => {
      const source = keep(cv.matFromImageData(pixelsOf(picture)));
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
    return context.canvas.transferToImageBitmap();
  }

  /** Once, unless that fails. */
  private readLibrary(): Promise<ImageLibrary> {
    this.library ??= loadImageLibrary().catch((error: unknown) => {
      this.library = undefined;
      throw error;
    });
    return this.library;
  }
}

/** Leaves nothing of the picture itself. */
function pixelsOf(picture: ImageBitmap): ImageData {
  const { width, height } = picture;
  const context = surface({ width, height });
  context.drawImage(picture, 0, 0);
  picture.close();
  return context.getImageData(0, 0, width, height);
}
