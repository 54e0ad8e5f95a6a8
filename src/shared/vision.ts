// The figures of camera recognition that the window and the main process must agree on.

export const DESCRIPTOR_LENGTH = 560;

/** The score that a match must reach unless the shop has set another. */
export const DEFAULT_THRESHOLD = 0.82;

/** A product with fewer samples than this is recognised unreliably. */
export const MIN_SAMPLES_HINT = 3;
