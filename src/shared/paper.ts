// The sheets that printers know by name. Anything else is a roll, whose page is as long as the bill.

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
/** CSS pixels: browsers lay paper out at 96 of them to the inch. */
export const PX_PER_MM = 96 / MM_PER_INCH;
