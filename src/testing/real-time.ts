const { useFakeTimers, useRealTimers } = vi;

/** Each frame may ask for another one. */
const mostFrames = 5;

/**
 * Ionic draws with the next frame, and asks for no other before that has come. A frame that went with a test's own time
 * would leave every later dialog undrawn.
 */
function drawAll(): void {
  for (let frame = 0; frame < mostFrames && vi.isFakeTimers(); frame++) {
    vi.advanceTimersToNextFrame();
  }
}

vi.useFakeTimers = (options) => {
  drawAll();
  return useFakeTimers(options);
};

vi.useRealTimers = () => {
  drawAll();
  return useRealTimers();
};

/** The test files of a run share a page: one that makes time stand still must not leave it so to the next. */
afterEach(() => void vi.useRealTimers());
