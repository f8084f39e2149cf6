import { ImageLibrary, Mat, withKept } from './image-library';
import { Corners, couldBePage, getCornerPoints, isPolygonAreaSmall, Point } from './model/quadrilateral';

/**
 * The corners of the largest thing on a picture that could be a page, brighter or darker than what is around it.
 * `pixel` is the size that a pixel of the photograph has on this picture.
 */
export function findPage(cv: ImageLibrary, picture: ImageData, pixel: number): Corners | undefined {
  return withKept((keep) => {
    const sheet = keep(cv.matFromImageData(picture));
    cv.cvtColor(sheet, sheet, cv.COLOR_RGBA2GRAY);
    cv.GaussianBlur(sheet, sheet, new cv.Size(5, 5), 0);
    cv.threshold(sheet, sheet, 0, 255, cv.THRESH_BINARY + cv.THRESH_OTSU);
    const contours = keep(new cv.MatVector());
    cv.findContours(sheet, contours, keep(new cv.Mat()), cv.RETR_LIST, cv.CHAIN_APPROX_SIMPLE);

    let largest = 0;
    let page: Corners | undefined;
    for (let index = 0; index < contours.size(); index++) {
      const contour = keep(contours.get(index));
      const area = cv.contourArea(contour);
      const corners = area > largest ? cornersOf(cv, contour, pixel) : undefined;
      if (corners) {
        largest = area;
        page = corners;
      }
    }
    return page && !isPolygonAreaSmall(page, picture) ? page : undefined;
  });
}

/** Of what could be a page. */
function cornersOf(cv: ImageLibrary, contour: Mat, pixel: number): Corners | undefined {
  return withKept((keep) => {
    const polygon = keep(new cv.Mat());
    cv.approxPolyDP(contour, polygon, 0.02 * cv.arcLength(contour, true), true);
    const points: Point[] = [];
    for (let index = 0; index < polygon.data32S.length; index += 2) {
      points.push({ x: polygon.data32S[index], y: polygon.data32S[index + 1] });
    }
    const corners = getCornerPoints(points, cv.minAreaRect(polygon));
    return couldBePage(points, corners, pixel) ? corners : undefined;
  });
}
