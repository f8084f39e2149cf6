/** Degrees as the server takes them: in whole millionths. */
export function microdegrees(degrees: number | undefined): number | undefined {
  return degrees === undefined ? undefined : Math.round(degrees * 1_000_000);
}
