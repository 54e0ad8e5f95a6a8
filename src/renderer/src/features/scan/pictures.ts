// What the camera screens take from a picture: how sharp it is, and a small still of it.

type Picture = HTMLVideoElement | HTMLImageElement | HTMLCanvasElement;

const sizeOf = (source: Picture): [width: number, height: number] =>
  source instanceof HTMLVideoElement
    ? [source.videoWidth, source.videoHeight]
    : [source.width, source.height];

/** The middle of the picture, where the goods are held. `share` is of the shorter side. */
export function centreSquare(width: number, height: number, share: number) {
  const side = Math.min(width, height) * share;
  return { x: (width - side) / 2, y: (height - side) / 2, side };
}

function drawCentre(source: Picture, share: number, size: number): CanvasRenderingContext2D | null {
  const canvas = document.createElement('canvas');
  canvas.width = size;
  canvas.height = size;
  const surface = canvas.getContext('2d');
  const { x, y, side } = centreSquare(...sizeOf(source), share);
  surface?.drawImage(source, x, y, side, side, 0, 0, size, size);
  return surface;
}

/** The variance of the picture's second derivative: edges raise it, a blur flattens it to 0. */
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
      // Added in pairs, an even grey leaves exactly nothing.
      const edge = 4 * at(i) - (at(i - size) + at(i + size) + (at(i - 1) + at(i + 1)));
      sum += edge;
      squares += edge * edge;
    }
  }
  const count = (size - 2) ** 2;
  return squares / count - (sum / count) ** 2;
}

const FOCUS_SIZE = 64;

/** How sharp the picture is, from 0 up; 0 for a camera that has shown nothing yet. */
export function sharpness(source: Picture): number {
  if (sizeOf(source).includes(0)) return 0;
  const pixels = drawCentre(source, 0.7, FOCUS_SIZE)?.getImageData(0, 0, FOCUS_SIZE, FOCUS_SIZE);
  return pixels ? edgeVariance(pixels.data, FOCUS_SIZE) : 0;
}

/** A square JPEG as a data address. */
export function snapshot(source: Picture, size = 320): string {
  return drawCentre(source, 0.8, size)?.canvas.toDataURL('image/jpeg', 0.85) ?? '';
}
