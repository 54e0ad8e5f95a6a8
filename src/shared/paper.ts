// Standard sheet sizes and length conversions. Any other paper is a roll, cut to the bill's length.

/** In millimetres. */
export interface PaperSize {
  width: number;
  height: number;
}

export const SHEETS = {
  a4: { width: 210, height: 297 },
  a5: { width: 148, height: 210 },
} as const satisfies Record<string, PaperSize>;

export const MM_PER_INCH = 25.4;
/** CSS defines an inch as 96 pixels. */
export const MM_TO_PX = 96 / MM_PER_INCH;
