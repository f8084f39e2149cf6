/** A request that the fleet turns down: a result code and the text that goes with it. */
export class Refusal extends Error {
  readonly code: number;

  constructor(code: number, text = '') {
    super(text);
    this.name = 'Refusal';
    this.code = code;
  }
}
