// Pictures as shops have them: turned by the camera, clear in parts, or no picture at all.
import sharp from 'sharp';
import { expect, it } from 'vitest';
import { readPicture, readPixels, resizePicture } from './pictures';

const plain = (background: object | string, width = 40, height = 20) =>
  sharp({ create: { width, height, channels: 4, background } });

it('counts a picture that the camera turned as turned', async () => {
  const turned = await plain('#f00').jpeg().withMetadata({ orientation: 6 }).toBuffer();
  expect(await readPicture(turned)).toMatchObject({ width: 20, height: 40, format: 'jpeg' });
  expect(await readPixels(turned)).toMatchObject({ width: 20, height: 40 });
  const small = await resizePicture(turned, { maxWidth: 10, maxHeight: 10, format: 'webp' });
  expect(await readPicture(small)).toMatchObject({ width: 5, height: 10, format: 'webp' });
});

it('never enlarges, and lays clear parts on white where the format knows none', async () => {
  const clear = await plain({ r: 0, g: 0, b: 0, alpha: 0 }).png().toBuffer();
  expect((await readPicture(clear)).hasAlpha).toBe(true);
  const jpeg = await resizePicture(clear, { maxWidth: 900, maxHeight: 900, format: 'jpeg' });
  const { data, width } = await readPixels(jpeg);
  expect([width, ...data.subarray(0, 4)]).toEqual([40, 255, 255, 255, 255]);
});

it('raises what cannot be read', async () => {
  await expect(readPicture(Buffer.from('no picture'))).rejects.toThrow();
  const cut = (await plain('#f00', 400, 400).png({ compressionLevel: 0 }).toBuffer()).subarray(
    0,
    900,
  );
  await expect(readPixels(cut)).rejects.toThrow();
});
