/** Dates of birth travel as 05/17/1980; a date field has them as 1980-05-17. Neither has a time, or a zone to shift it. */

export function toUsDate(date: string): string {
  return date.replace(/^(\d{4})-(\d\d)-(\d\d)$/, '$2/$3/$1');
}

/** The date field's text; empty when it is no such date. */
export function fromUsDate(text: string): string {
  const [, month, day, year] = /^\s*(\d{1,2})\/(\d{1,2})\/(\d{4})\s*$/.exec(text) ?? [];
  return year ? `${year}-${month.padStart(2, '0')}-${day.padStart(2, '0')}` : '';
}
