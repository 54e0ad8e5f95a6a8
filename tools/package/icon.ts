// Renders the till's logo as a Windows icon: a directory of PNG pictures.
import { join } from 'node:path';
import sharp from 'sharp';
import { appDir } from '../../src/main/platform/app';

const SIZES = [16, 32, 48, 256];
const HEADER_BYTES = 6;
const ENTRY_BYTES = 16;

export async function renderIcon(): Promise<Buffer> {
  const logo = join(appDir, 'src/renderer/icon.svg');
  const directory = Buffer.alloc(HEADER_BYTES + SIZES.length * ENTRY_BYTES);
  directory.writeUInt16LE(1, 2); // Type: icon.
  directory.writeUInt16LE(SIZES.length, 4);
  const parts: Buffer[] = [directory];
  for (const [index, size] of SIZES.entries()) {
    const picture = await sharp(logo).resize(size).png().toBuffer();
    const entry = directory.subarray(HEADER_BYTES + index * ENTRY_BYTES);
    entry.fill(size % 256, 0, 2); // Width and height; 0 means 256.
    entry.writeUInt16LE(1, 4); // Colour planes.
    entry.writeUInt16LE(32, 6); // Bits per pixel.
    entry.writeUInt32LE(picture.length, 8);
    entry.writeUInt32LE(Buffer.concat(parts).length, 12); // The picture's offset.
    parts.push(picture);
  }
  return Buffer.concat(parts);
}
