import type { Frame } from './frame.ts';
import type { Shift } from './shifts.ts';

/**
 * Carries out what a signed-on driver sends. A refusal is thrown. What is returned runs once the request has
 * been acknowledged, for changes that the app expects after the answer.
 */
export type Handler = (shift: Shift, frame: Frame) => void | (() => void);

/** By wire ID. */
export type Handlers = Readonly<Record<string, Handler>>;
