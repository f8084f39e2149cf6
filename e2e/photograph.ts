import type { Page } from '@playwright/test';

export interface Photograph {
  readonly width: number;
  readonly height: number;
  /** Where the sheet lies on the dark table: top left, top right, bottom right, bottom left. */
  readonly corners: readonly (readonly [x: number, y: number])[];
}

/** A small sheet that lies askew. */
export const askew: Photograph = {
  width: 1200,
  height: 900,
  corners: [
    [330, 120],
    [850, 190],
    [800, 800],
    [250, 690],
  ],
};

/**
 * A photograph of a white sheet with a black square in its top left quarter and lines below it, as a JPEG. The browser
 * at `page` draws it.
 */
export async function photograph(page: Page, { width, height, corners }: Photograph): Promise<Buffer> {
  const address = await page.evaluate(
    async ({ width, height, corners }) => {
      const canvas = Object.assign(document.createElement('canvas'), { width, height });
      const context = canvas.getContext('2d') as CanvasRenderingContext2D;
      /** A place on the sheet, each way from 0 to 1, as it lies on the table. */
      const place = (x: number, y: number): [number, number] => {
        const between = (axis: 0 | 1): number =>
          (1 - y) * ((1 - x) * corners[0][axis] + x * corners[1][axis]) +
          y * ((1 - x) * corners[3][axis] + x * corners[2][axis]);
        return [between(0), between(1)];
      };
      const fill = (color: string, left: number, top: number, right: number, bottom: number): void => {
        context.fillStyle = color;
        context.beginPath();
        for (const [x, y] of [
          [left, top],
          [right, top],
          [right, bottom],
          [left, bottom],
        ]) {
          context.lineTo(...place(x, y));
        }
        context.fill();
      };
      context.fillStyle = '#3b2f28';
      context.fillRect(0, 0, width, height);
      fill('#f4f2ec', 0, 0, 1, 1);
      fill('#111', 0.1, 0.1, 0.4, 0.4);
      for (let line = 0.5; line < 0.9; line += 0.08) {
        fill('#444', 0.1, line, 0.9, line + 0.02);
      }
      return canvas.toDataURL('image/jpeg', 0.9);
    },
    { width, height, corners },
  );
  return Buffer.from(address.split(',')[1], 'base64');
}
