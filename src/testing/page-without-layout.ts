/** The page of the unit tests lays nothing out, so no size ever changes there. */
globalThis.ResizeObserver ??= class {
  observe(): void {
    // Nothing will be told.
  }
  unobserve(): void {
    // Nothing was told.
  }
  disconnect(): void {
    // Nothing was told.
  }
};
