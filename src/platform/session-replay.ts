import { InjectionToken } from '@angular/core';

/** Records how a driver uses the app, so that its makers can see where it is hard to use. */
export interface SessionReplay {
  /** `masked` selects the elements whose content no recording may hold. */
  start(appId: string, masked: string): void;
  identify(userId: string, traits: Readonly<Record<string, unknown>>): void;
  trackEvent(name: string, data: Readonly<Record<string, unknown>>): void;
}

/** The app itself records nothing: a build that has such a service provides it here. */
export const SESSION_REPLAY = new InjectionToken<SessionReplay>('SESSION_REPLAY', {
  factory: () => ({ start: () => undefined, identify: () => undefined, trackEvent: () => undefined }),
});

/**
 * Passwords, card details, and the pages of others: their address holds the driver's token. The mark is for fields whose
 * type or purpose doesn't tell: a password stays one while the driver looks at it.
 */
export const MASKED_ELEMENTS = '[data-masked], input[type=password], input[autocomplete^=cc-], iframe';
