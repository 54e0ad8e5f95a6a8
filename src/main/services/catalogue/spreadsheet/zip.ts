// Verifies the checksums of an xlsx file's zip archive. The spreadsheet library skips them, so a
// damaged file would import wrong prices or only some of its rows.
import { crc32, inflateRawSync } from 'node:zlib';

const END_OF_DIRECTORY = Buffer.from('504b0506', 'hex');
const DEFLATED = 8;
/** Marks a size or an offset that is stored in a Zip64 record. */
const IN_ZIP64 = 0xffff_ffff;
/** A zip bomb unpacks to more. The memory limit of the process doesn't cover unpacked bytes. */
const MAX_CONTENT_BYTES = 2 ** 30;

export function isIntactZip(zip: Buffer): boolean {
  try {
    const end = zip.lastIndexOf(END_OF_DIRECTORY);
    if (end < 0) return false;
    let entry = zip.readUInt32LE(end + 16);
    let maxOutputLength = MAX_CONTENT_BYTES;
    if (entry === IN_ZIP64) return true;
    for (let left = zip.readUInt16LE(end + 10); left > 0; left--) {
      const size = zip.readUInt32LE(entry + 20);
      const header = zip.readUInt32LE(entry + 42);
      if (size !== IN_ZIP64 && header !== IN_ZIP64) {
        const start = header + 30 + zip.readUInt16LE(header + 26) + zip.readUInt16LE(header + 28);
        const stored = zip.subarray(start, start + size);
        const isDeflated = size > 0 && zip.readUInt16LE(entry + 10) === DEFLATED;
        const content = isDeflated ? inflateRawSync(stored, { maxOutputLength }) : stored;
        if (crc32(content) !== zip.readUInt32LE(entry + 16)) return false;
        maxOutputLength -= content.length;
      }
      // The lengths of the entry's name, extra field and comment.
      const lengths = [28, 30, 32].map((offset) => zip.readUInt16LE(entry + offset));
      entry += lengths.reduce((sum, length) => sum + length, 46);
    }
    return true;
  } catch {
    // An offset lies outside the file, or the compressed data is invalid or too large.
    return false;
  }
}
