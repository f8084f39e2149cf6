/**
 * What a plugin answers with one value. A phone's bridge carries only objects: there it is the only member of one, whatever
 * that is called.
 */
export type Bare<T extends boolean | number> = T | Readonly<Record<string, T>>;

export function unwrap<T extends boolean | number>(answer: Bare<T>): T {
  return typeof answer === 'object' ? Object.values(answer)[0] : answer;
}
