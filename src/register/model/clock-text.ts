/** Seconds as a countdown shows them: 0:09, 5:03, 1:05:03. */
export function clockText(seconds: number): string {
  const twoDigits = (value: number) => String(value).padStart(2, '0');
  // For 3903 seconds: 1 hour, and 65 % 60 = 5 minutes.
  const [hours, minutes] = [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60];
  // Minutes get two digits only after an hour.
  return `${hours ? `${hours}:${twoDigits(minutes)}` : minutes}:${twoDigits(seconds % 60)}`;
}
