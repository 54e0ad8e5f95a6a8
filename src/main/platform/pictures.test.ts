// Rotated, transparent and corrupt pictures.
import sharp from 'sharp';
import { expect, it } from 'vitest';
import { readPicture, readPixels, resizePicture } from './pictures';

/**
 * Each test generates a plain picture with sharp, encodes it in memory and passes the bytes to the
 * functions under test, so no sample files are needed. Results are read back through `readPicture`
 * or `readPixels`.
 */
const solid = (background: object | string, width = 40, height = 20) =>
  sharp({ create: { width, height, channels: 4, background } });

it('applies the EXIF orientation', async () => {
  // Orientation 6 means a quarter turn, so the stored 40 × 20 is displayed as 20 × 40. Fitting
  // that into 10 × 10 gives 5 × 10.
  const rotated = await solid('#f00').jpeg().withMetadata({ orientation: 6 }).toBuffer();
  expect(await readPicture(rotated)).toMatchObject({ width: 20, height: 40, format: 'jpeg' });
  expect(await readPixels(rotated)).toMatchObject({ width: 20, height: 40 });
  const small = await resizePicture(rotated, { maxWidth: 10, maxHeight: 10, format: 'webp' });
  expect(await readPicture(small)).toMatchObject({ width: 5, height: 10, format: 'webp' });
});

it('never enlarges, and flattens transparency onto white for JPEG', async () => {
  const transparent = await solid({ r: 0, g: 0, b: 0, alpha: 0 }).png().toBuffer();
  expect((await readPicture(transparent)).hasAlpha).toBe(true);
  const jpeg = await resizePicture(transparent, { maxWidth: 900, maxHeight: 900, format: 'jpeg' });
  const { data, width } = await readPixels(jpeg);
  // The hidden colour is black, so white proves the flattening.
  expect([width, ...data.subarray(0, 4)]).toEqual([40, 255, 255, 255, 255]);
});

it('rejects files that are truncated or not pictures', async () => {
  await expect(readPicture(Buffer.from('no picture'))).rejects.toThrow();
  // Uncompressed, the pixels take about 640,000 bytes, so 900 bytes keep the header but lose
  // nearly all rows. Only decoding reveals that.
  const truncated = (
    await solid('#f00', 400, 400).png({ compressionLevel: 0 }).toBuffer()
  ).subarray(0, 900);
  await expect(readPixels(truncated)).rejects.toThrow();
});
