/** What loads lazily takes a busy machine longer than a test has by default, and than the second that a wait lasts. */
vi.setConfig({ testTimeout: 60_000 });

const { waitFor } = vi;

vi.waitFor = (callback, options) =>
  waitFor(callback, { timeout: 4000, ...(typeof options === 'number' ? { timeout: options } : options) });
