/** Calls the control centre: for help, or for a talk. Whoever can do that provides it; without it no button offers it. */
export abstract class SosControl {
  abstract onSosButtonTapped(): unknown;
}
