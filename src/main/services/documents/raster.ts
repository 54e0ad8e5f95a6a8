// Rasterises a bill and encodes it as ESC/POS commands for a thermal printer.
import { MM_TO_PX } from '@shared/paper';
import { withOffscreen } from '../../platform/pages';
import { sendRaw } from '../../platform/printers';
import { contentHeight } from './pdf';

export interface Bitmap {
  /** RGBA, row by row from the top. */
  pixels: Uint8Array;
  width: number;
  height: number;
}

/** 3.75 m of paper. Keeps a broken layout from using up the roll. */
const MAX_ROWS = 30_000;
/** Rows per raster command; cheap printers can't buffer more. */
const BAND = 96;

const dotsFor = (widthMm: number): number => (widthMm <= 60 ? 384 : 576);

export async function renderBill(html: string, widthMm: number, dots: number): Promise<Bitmap> {
  const cssWidth = Math.ceil(widthMm * MM_TO_PX);
  const scale = dots / cssWidth;
  return withOffscreen(
    async (page) => {
      await page.load(html);
      const rows = Math.min(MAX_ROWS, Math.ceil((await contentHeight(page)) * scale));
      // Browsers differ in how they round a fractional height, so capture whole pixels and crop.
      const region = { x: 0, y: 0, width: cssWidth, height: Math.ceil(rows / scale) };
      const { data, width } = await page.capture(region);
      return { pixels: data.subarray(0, width * rows * 4), width, height: rows };
    },
    { width: cssWidth, scale },
  );
}

/** Packs the bitmap into one bit per dot, most significant bit first. */
function packBits({ pixels, width, height }: Bitmap): Uint8Array {
  const colours = new DataView(pixels.buffer, pixels.byteOffset, pixels.byteLength);
  const isBlack = (offset: number): boolean => {
    const red = colours.getUint8(offset) * 299;
    const green = colours.getUint8(offset + 1) * 587;
    const blue = colours.getUint8(offset + 2) * 114;
    return colours.getUint8(offset + 3) > 128 && (red + green + blue) / 1000 < 150;
  };
  const bytesPerRow = Math.ceil(width / 8);
  return new Uint8Array(bytesPerRow * height).map((_, index) => {
    const y = Math.floor(index / bytesPerRow);
    const left = (index % bytesPerRow) * 8;
    let byte = 0;
    for (let x = left; x < Math.min(left + 8, width); x++) {
      if (isBlack((y * width + x) * 4)) byte |= 128 >> (x - left);
    }
    return byte;
  });
}

const uint16LE = (value: number): number[] => [value & 255, value >> 8];

/** Encodes a complete job. Each copy is printed, fed and cut separately. */
export function escposRaster(bitmap: Bitmap, copies = 1): Buffer {
  const bytesPerRow = Math.ceil(bitmap.width / 8);
  const dots = packBits(bitmap);
  const parts: Uint8Array[] = [Uint8Array.of(0x1b, 0x40)]; // initialise
  for (let top = 0; top < bitmap.height; top += BAND) {
    const rows = Math.min(BAND, bitmap.height - top);
    parts.push(
      Uint8Array.of(0x1d, 0x76, 0x30, 0, ...uint16LE(bytesPerRow), ...uint16LE(rows)), // raster image header
      dots.subarray(top * bytesPerRow, (top + rows) * bytesPerRow),
    );
  }
  parts.push(Uint8Array.of(0x1b, 0x64, 4, 0x1d, 0x56, 66, 0)); // feed four lines, then cut
  const copy = Buffer.concat(parts);
  return Buffer.concat(Array<Buffer>(Math.max(1, copies)).fill(copy));
}

export async function printDirect(
  html: string,
  { printer, widthMm, copies }: { printer: string; widthMm: number; copies: number },
): Promise<void> {
  const bitmap = await renderBill(html, widthMm, dotsFor(widthMm));
  await sendRaw(printer, escposRaster(bitmap, copies));
}
