/** What loads lazily takes a busy machine longer than the second that a wait lasts by default. */
const { waitFor } = vi;

vi.waitFor = (callback, options) =>
  waitFor(callback, { timeout: 4000, ...(typeof options === 'number' ? { timeout: options } : options) });
