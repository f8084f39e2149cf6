import { ImageLibrary, Mat, withKept } from './image-library';
import { pixelsOf, surface } from './model/picture-shape';
import {
  areaAround,
  Corners,
  getDefaultPolygonPoints,
  Point,
  Size,
  transformed,
} from './model/quadrilateral';

/**
 * How many rows are straightened at a time. A whole photograph takes 50 MB, and the library never gives back what it
 * once had of the phone's memory.
 */
const stripHeight = 256;

/** What lies between the corners, as a picture of the given size. */
export function straightenPage(
  cv: ImageLibrary,
  picture: ImageBitmap,
  corners: Corners,
  { width, height }: Size,
): ImageBitmap {
  const context = surface({ width, height });
  withKept((keep) => {
    const { data64F } = keep(transformOf(cv, getDefaultPolygonPoints({ width, height }), corners));
    for (let top = 0; top < height; top += stripHeight) {
      const strip = getDefaultPolygonPoints({ width, height: Math.min(stripHeight, height - top) });
      const places = strip.map(({ x, y }) => transformed({ x, y: y + top }, data64F));
      context.putImageData(straightenStrip(cv, picture, places, strip), 0, top);
    }
  });
  return context.canvas.transferToImageBitmap();
}

/** Takes no more of the picture than it needs. */
function straightenStrip(
  cv: ImageLibrary,
  picture: ImageBitmap,
  places: readonly Point[],
  strip: Corners,
): ImageData {
  const area = areaAround(places, picture);
  const { x: width, y: height } = strip[2];
  return withKept((keep) => {
    const source = keep(cv.matFromImageData(pixelsOf(picture, area)));
    const from = places.map(({ x, y }) => ({ x: x - area.x, y: y - area.y }));
    const straight = keep(new cv.Mat());
    cv.warpPerspective(source, straight, keep(transformOf(cv, from, strip)), new cv.Size(width, height));
    return new ImageData(new Uint8ClampedArray(straight.data), width, height);
  });
}

/** The perspective that puts four places onto four others. */
function transformOf(cv: ImageLibrary, from: readonly Point[], to: readonly Point[]): Mat {
  return withKept((keep) => {
    const [source, target] = [from, to].map((places) => {
      const numbers = places.flatMap(({ x, y }) => [x, y]);
      return keep(cv.matFromArray(4, 1, cv.CV_32FC2, numbers));
    });
    return cv.getPerspectiveTransform(source, target);
  });
}
