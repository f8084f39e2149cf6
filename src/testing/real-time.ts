const { useRealTimers } = vi;

/**
 * Ionic draws with the next frame, and asks for no other before that has come. A frame that went with a test's own time
 * would leave every later dialog undrawn.
 */
vi.useRealTimers = () => {
  if (vi.isFakeTimers()) {
    vi.advanceTimersToNextFrame();
  }
  return useRealTimers();
};

/** The test files of a run share a page: one that makes time stand still must not leave it so to the next. */
afterEach(() => void vi.useRealTimers());
