// Measures a picture's sharpness and takes thumbnails of it.

/** A frame whose sharpness is below this is too blurred to recognise or to learn from. */
export const SHARPNESS_FLOOR = 0.0016;

export type Picture = HTMLVideoElement | HTMLImageElement | HTMLCanvasElement;

export const sizeOf = (source: Picture): [width: number, height: number] =>
  source instanceof HTMLVideoElement
    ? [source.videoWidth, source.videoHeight]
    : [source.width, source.height];

/** The centred square, where the product is held. `share` is a fraction of the shorter side. */
export function centreSquare(width: number, height: number, share: number) {
  const side = Math.min(width, height) * share;
  return { x: (width - side) / 2, y: (height - side) / 2, side };
}

function drawCentre(source: Picture, share: number, size: number): CanvasRenderingContext2D | null {
  const canvas = document.createElement('canvas');
  canvas.width = size;
  canvas.height = size;
  const context = canvas.getContext('2d');
  const { x, y, side } = centreSquare(...sizeOf(source), share);
  context?.drawImage(source, x, y, side, side, 0, 0, size, size);
  return context;
}

/** Variance of the Laplacian: high for sharp edges, near 0 for a blurred picture. */
export function edgeVariance(rgba: Uint8ClampedArray, size: number): number {
  const grey = new Float64Array(size * size);
  for (let i = 0; i < grey.length; i++) {
    const value = (channel: number) => rgba[i * 4 + channel] ?? 0;
    grey[i] = (0.299 * value(0) + 0.587 * value(1) + 0.114 * value(2)) / 255;
  }
  const at = (i: number) => grey[i] ?? 0;
  let sum = 0;
  let squares = 0;
  for (let row = 1; row < size - 1; row++) {
    for (let column = 1; column < size - 1; column++) {
      const i = row * size + column;
      // Summed in pairs, so that a uniform grey gives exactly 0 in floating point.
      const edge = 4 * at(i) - (at(i - size) + at(i + size) + (at(i - 1) + at(i + 1)));
      sum += edge;
      squares += edge * edge;
    }
  }
  const count = (size - 2) ** 2;
  return squares / count - (sum / count) ** 2;
}

const SAMPLE_SIZE_PX = 64;

/** A sharpness score from 0 up; 0 if the camera has no frame yet. */
export function sharpness(source: Picture): number {
  if (sizeOf(source).includes(0)) return 0;
  const pixels = drawCentre(source, 0.7, SAMPLE_SIZE_PX)?.getImageData(
    0,
    0,
    SAMPLE_SIZE_PX,
    SAMPLE_SIZE_PX,
  );
  return pixels ? edgeVariance(pixels.data, SAMPLE_SIZE_PX) : 0;
}

/** Returns a square JPEG as a data URL. */
export function snapshot(source: Picture, size = 320): string {
  return drawCentre(source, 0.8, size)?.canvas.toDataURL('image/jpeg', 0.85) ?? '';
}

/** A still of the whole frame, at the camera's own size. */
export function copyFrame(video: HTMLVideoElement): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  [canvas.width, canvas.height] = sizeOf(video);
  canvas.getContext('2d')?.drawImage(video, 0, 0);
  return canvas;
}
