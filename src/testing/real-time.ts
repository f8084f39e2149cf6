/** The test files of a run share a page: one that makes time stand still must not leave it so to the next. */
afterEach(() => void vi.useRealTimers());
