import type { RotatedRect, Size } from './model/quadrilateral';

/** What the library makes lies in a memory of its own until it is deleted. */
interface Deletable {
  delete(): void;
}

export interface Mat extends Deletable {
  readonly data: Uint8Array;
  readonly data32S: Int32Array;
  readonly data64F: Float64Array;
}

interface MatVector extends Deletable {
  size(): number;
  get(index: number): Mat;
}

/** The part of the library that the app uses, by its own names. */
export interface ImageLibrary {
  readonly Mat: new () => Mat;
  readonly MatVector: new () => MatVector;
  readonly Size: new (width: number, height: number) => Size;
  readonly COLOR_RGBA2GRAY: number;
  readonly THRESH_BINARY: number;
  readonly THRESH_OTSU: number;
  readonly RETR_LIST: number;
  readonly CHAIN_APPROX_SIMPLE: number;
  readonly CV_32FC2: number;
  matFromImageData(picture: ImageData): Mat;
  matFromArray(rows: number, columns: number, type: number, values: readonly number[]): Mat;
  cvtColor(source: Mat, target: Mat, conversion: number): void;
  GaussianBlur(source: Mat, target: Mat, kernel: Size, sigma: number): void;
  threshold(source: Mat, target: Mat, level: number, white: number, method: number): void;
  findContours(source: Mat, contours: MatVector, hierarchy: Mat, mode: number, method: number): void;
  contourArea(contour: Mat): number;
  arcLength(contour: Mat, isClosed: boolean): number;
  approxPolyDP(contour: Mat, polygon: Mat, tolerance: number, isClosed: boolean): void;
  minAreaRect(polygon: Mat): RotatedRect;
  getPerspectiveTransform(from: Mat, to: Mat): Mat;
  warpPerspective(source: Mat, target: Mat, transform: Mat, size: Size): void;
}

/** The library tells by a call that it is ready, and looks like a promise without being one. */
interface LoadingLibrary extends ImageLibrary {
  onRuntimeInitialized?: () => void;
  then?: unknown;
}

/** Loads it into this worker, which it keeps busy for a moment. */
export async function loadImageLibrary(): Promise<ImageLibrary> {
  // The library wants to make this variable itself, which no module may.
  Object.assign(globalThis, { Module: {} });
  const { default: library } = (await import('@techstark/opencv-js')) as unknown as {
    default: LoadingLibrary;
  };
  if (!library.Mat) {
    await new Promise<void>((resolve) => (library.onRuntimeInitialized = resolve));
  }
  delete library.then;
  return library;
}

/** Runs the work and deletes whatever it has kept. */
export function withKept<T>(work: (keep: <Part extends Deletable>(part: Part) => Part) => T): T {
  const kept: Deletable[] = [];
  try {
    return work((part) => {
      kept.push(part);
      return part;
    });
  } finally {
    kept.forEach((part) => part.delete());
  }
}
