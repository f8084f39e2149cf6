import { StopOrder } from '../../jobs/model/job-record';

export const pathColor = '#3880ff';

/** The control puts the pin's colour in the place that is marked for it. */
export const stopIcon =
  '<svg xmlns="http://www.w3.org/2000/svg" width="40" height="40" viewBox="0 0 512 512">' +
  '<path fill="{color}" stroke="#fff" stroke-width="16" fill-rule="evenodd" d="M256 16c-93 0-168 74-168 166 0 117 168 314 168 314s168-197 168-314c0-92-75-166-168-166zm0 232a64 64 0 1 1 0-128 64 64 0 0 1 0 128z"/></svg>';

export const stopColors = {
  [StopOrder.PICKUP]: 'blue',
  [StopOrder.VIA]: 'yellow',
  [StopOrder.DROPOFF]: 'red',
};

const pulse = (attribute: string, values: string, begin: number): string =>
  `<animate attributeName="${attribute}" values="${values}" keyTimes="0;0.98;1" dur="3s" begin="${begin}s" repeatCount="indefinite"/>`;

const ring = (begin: number): string =>
  `<circle cx="10" cy="10" r="0" fill="${pathColor}">${pulse('r', '0;9;0', begin)}${pulse('fill-opacity', '1;0;1', begin)}</circle>`;

/** Two rings that spread from where the driver is. */
export const myLocationIcon = `<svg xmlns="http://www.w3.org/2000/svg" width="50" height="50" viewBox="0 0 20 20">${ring(0)}${ring(1.5)}</svg>`;
