import type { Page } from '@playwright/test';

/** What the passenger and the terminal do with the next payment; "hang" leaves it until `endPayment`. */
export type TerminalMood = 'accept' | 'decline' | 'hang';

export interface TerminalState {
  mood: TerminalMood;
  /** Charges cards, and can't tell of it. */
  isOffline: boolean;
  /** The driver lets the app use Bluetooth. */
  isAllowed: boolean;
  isLoggedIn: boolean;
  /** By the app's keys. They stay when the app is closed. */
  readonly payments: Record<string, { readonly amount: number; status: string }>;
  /** Whatever the terminal was asked to charge, each time in full. */
  readonly asked: Readonly<Record<string, unknown>>[];
}

const store = 'card-terminal';

/** Has it behave so from now on. */
export async function setTerminal(page: Page, changes: Partial<TerminalState>): Promise<void> {
  await page.evaluate(
    ([key, more]) => {
      const state = JSON.parse(localStorage.getItem(key) ?? '{}') as object;
      localStorage.setItem(key, JSON.stringify({ ...state, ...more }));
    },
    [store, changes] as const,
  );
}

export function terminal(page: Page): Promise<TerminalState> {
  return page.evaluate(
    (key) => ({ asked: [], ...JSON.parse(localStorage.getItem(key) ?? '{}') }) as unknown as TerminalState,
    store,
  );
}

/** The passenger pays after all, or doesn't, where the terminal hangs. */
export async function endPayment(page: Page, isPaid: boolean): Promise<void> {
  await page.evaluate((paid) => (Reflect.get(window, 'endPayment') as (paid: boolean) => void)(paid), isPaid);
}

/** Pairs a card terminal with the phone. */
export async function pairTerminal(page: Page): Promise<void> {
  await page.addInitScript(installTerminal, store);
}

/** Runs in the page, after the phone's bridge is there. */
function installTerminal(key: string): void {
  interface Bridge {
    PluginHeaders: object[];
    nativePromise: (plugin: string, method: string, options: unknown) => Promise<unknown>;
  }
  const { Capacitor: bridge } = window as unknown as { Capacitor: Bridge };
  const newTerminal: TerminalState = {
    mood: 'accept',
    isOffline: false,
    isAllowed: true,
    isLoggedIn: false,
    payments: {},
    asked: [],
  };
  const read = () => ({
    ...newTerminal,
    ...(JSON.parse(localStorage.getItem(key) ?? '{}') as Partial<TerminalState>),
  });
  const write = (changes: Partial<TerminalState>) =>
    localStorage.setItem(key, JSON.stringify({ ...read(), ...changes }));
  // As a phone's bridge hands it on.
  const failure = (code: string) => Object.assign(new Error('The terminal says no'), { code });

  let end: (isPaid: boolean) => void = () => undefined;
  const record = (id: string, amount: number, isPaid: boolean) => {
    write({ payments: { ...read().payments, [id]: { amount, status: isPaid ? 'SUCCESSFUL' : 'FAILED' } } });
    return { success: isPaid };
  };
  // eslint-disable-next-line @typescript-eslint/no-explicit-any -- each call has options of its own
  const methods: Record<string, (options: any) => unknown> = {
    setupWithAPIKey: () => undefined,
    getToken: ({ clientId }) => ({ accessToken: `token-of-${clientId}`, expiry: 3600 }),
    isLoggedIn: () => ({ value: read().isLoggedIn }),
    login: () => write({ isLoggedIn: true }),
    logout: () => write({ isLoggedIn: false }),
    prepareTerminal: () => undefined,
    makePayment: async (payment) => {
      const { mood, asked } = read();
      write({ asked: [...asked, payment] });
      const isPaid =
        mood === 'hang' ? await new Promise<boolean>((resolve) => (end = resolve)) : mood === 'accept';
      return record(payment.foreignTxId, payment.amount, isPaid);
    },
    getTransactionHistory: ({ foreignTxId }) => {
      const { isOffline, payments } = read();
      if (isOffline || !payments[foreignTxId]) {
        throw failure(isOffline ? 'NETWORK_ERROR' : 'INVALID_PARAMETER');
      }
      return { transactionCode: 'T1', merchantCode: 'M1', cardNumber: '4242', ...payments[foreignTxId] };
    },
    getReceiptDetails: () => ({
      cardNumber: '************4242',
      authCode: '204917',
      deviceId: 'SN1',
      expiry: '12/27',
    }),
  };
  const call = bridge.nativePromise;
  bridge.PluginHeaders.push({
    name: 'SumupTerminalPlugin',
    methods: Object.keys(methods).map((name) => ({ name, rtype: 'promise' })),
  });
  bridge.nativePromise = async (plugin, method, options) => {
    if (plugin === 'AndroidPermissionsPlugin' && !read().isAllowed) {
      return { isGranted: !JSON.stringify(options).includes('BLUETOOTH') };
    }
    return plugin === 'SumupTerminalPlugin'
      ? methods[method]?.(options ?? {})
      : call(plugin, method, options);
  };
  Object.assign(window, { endPayment: (isPaid: boolean) => end(isPaid) });
}
