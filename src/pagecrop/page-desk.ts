import { findPage } from './find-page';
import { ImageLibrary, loadImageLibrary } from './image-library';
import { pixelsOf, pixelsWithin } from './model/picture-shape';
import { Corners, getDefaultPolygonPoints, orderPoints, Size } from './model/quadrilateral';
import { straightenPage } from './straighten-page';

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
    picture.close();
    const corners = page?.map(({ x, y }) => ({ x: x / scale, y: y / scale })) as Corners | undefined;
    return orderPoints(corners ?? getDefaultPolygonPoints(size));
  }

  /** Gives what lies between the corners as a picture of its own, a rectangle of the given shape. */
  async straighten(picture: ImageBitmap, corners: Corners, shape: number): Promise<ImageBitmap> {
    const cv = await this.readLibrary();
    const page = straightenPage(cv, picture, orderPoints(corners), pixelsWithin(picture, shape));
    picture.close();
    return page;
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
