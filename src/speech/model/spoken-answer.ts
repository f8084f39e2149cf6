export interface AnswerWords {
  readonly yes: readonly string[];
  readonly no: readonly string[];
}

/** Undefined when the driver said neither yes nor no, or both. */
export function spokenAnswer(text: string, { yes, no }: AnswerWords): boolean | undefined {
  const words = text.toLowerCase().split(' ');
  const isYes = words.some((word) => yes.includes(word));
  const isNo = words.some((word) => no.includes(word));
  return isYes === isNo ? undefined : isYes;
}
