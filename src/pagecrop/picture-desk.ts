import { drawTurned, pixelsWithin, surface, turnedSize } from './model/picture-shape';
import type { Size } from './model/quadrilateral';

/** A picture as the screen shows it. */
export interface Preview extends Size {
  /** With fewer pixels than `width` and `height` tell of. */
  readonly picture: ImageBitmap;
}

/** Enough for the screen of a phone, and to look at it closely. */
const previewLength = 1200;

/**
 * Works on one photograph with all its pixels. `turns` are the quarter turns to the right at which the driver sees it.
 */
export class PictureDesk {
  private original?: Blob;
  private source?: ImageBitmap;

  async open(address: string): Promise<Preview> {
    this.original = await (await fetch(address)).blob();
    return this.restore();
  }

  /** Begins again with the picture as it was opened. */
  async restore(): Promise<Preview> {
    return this.replace(await createImageBitmap(this.original as Blob));
  }

  /** Goes on with what was made of the picture. */
  replace(source: ImageBitmap): Preview {
    this.source?.close();
    this.source = source;
    return { width: source.width, height: source.height, picture: this.copy(0, previewLength) };
  }

  /** The picture as the driver sees it, its longer side no longer than this. */
  copy(turns: number, length = Infinity): ImageBitmap {
    const { width, height } = turnedSize(this.picture, turns);
    const scale = Math.min(1, length / Math.max(width, height));
    const context = surface({ width: width * scale, height: height * scale });
    context.imageSmoothingQuality = 'high';
    drawTurned(context, this.picture, turns);
    return context.canvas.transferToImageBitmap();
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
    if (!this.source) {
      throw new Error('There is no picture yet');
    }
    return this.source;
  }
}
