// Measures pictures and describes their size.

const imageSizeKb = (bytes: number) => Math.max(1, Math.ceil(bytes / 1024));

export const compressedNote = (bytes: number) =>
  `It was ${imageSizeKb(bytes)} KB, so Pelluvo saved a smaller copy (200 KB or less).`;

/** The decoded size of a data URL. */
export function dataUrlBytes(url: string): number {
  const comma = url.indexOf(',');
  if (comma < 0) return 0;
  const base64 = url.slice(comma + 1).replace(/\s/g, '');
  const padding = base64.endsWith('==') ? 2 : base64.endsWith('=') ? 1 : 0;
  return Math.max(0, Math.floor((base64.length * 3) / 4) - padding);
}
