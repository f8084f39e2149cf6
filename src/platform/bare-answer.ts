/** A plugin's answer that is one value. A phone's bridge carries only objects, so that it comes as the one member of one. */
export type Bare<T extends boolean | number> = T | Readonly<Record<string, T>>;

export function unwrap<T extends boolean | number>(answer: Bare<T>): T {
  return typeof answer === 'object' ? Object.values(answer)[0] : answer;
}
