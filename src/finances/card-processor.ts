/*
 * Loads the card processor's library on demand, and fails when the import, the optional script and
 * `loadStripe` together take longer than `patience`.
 */
import type { Stripe } from '@stripe/stripe-js';

import { Environment } from '../app/state/environment';

/**
 * In milliseconds, so 20 seconds for all steps together.
 */
const patience = 20_000;

/** The card processor's own script, which keeps the card's number to itself. */
export async function loadCardProcessor(key: string): Promise<Stripe | null> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const timeOut = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error('The card processor does not answer')), patience);
  });
  try {
    return await Promise.race([load(key), timeOut]);
  } finally {
    // Runs on success and failure alike, so that no timer outlives the race.
    clearTimeout(timer);
  }
}

async function load(key: string): Promise<Stripe | null> {
  const { loadStripe } = await import('@stripe/stripe-js/pure');
  // Must finish before `loadStripe`, which uses a `Stripe` that it finds on the window.
  if (Environment.cardProcessorScript && !('Stripe' in window)) {
    await new Promise((resolve, reject) => {
      const script = document.createElement('script');
      script.src = Environment.cardProcessorScript;
      script.onload = resolve;
      script.onerror = reject;
      document.head.append(script);
    });
  }
  return loadStripe(key);
}
