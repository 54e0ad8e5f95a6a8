// Describes what a picture or a camera frame shows, as numbers that the main process can compare.
import type { VisionDescriptor } from '@shared/routes/vision';
import { findSubject, fingerprint, SIDE } from './fingerprint';
import { centreSquare, type Picture, sizeOf } from './pictures';

/** Products are held at different distances, so a frame is described at three sizes. */
export const SCAN_CROPS: readonly number[] = [0.62, 0.78, 0.94];
const DEFAULT_CROP = 0.8;

/** Every source is reduced to this first, so a camera frame and a large photo get the same detail. */
const SCENE_SIDE_PX = 192;

const surfaces = new Map<number, CanvasRenderingContext2D>();

function draw(source: Picture, crop: number, size: number): CanvasRenderingContext2D {
  const surface =
    surfaces.get(size) ??
    Object.assign(document.createElement('canvas'), { width: size, height: size }).getContext(
      '2d',
      {
        willReadFrequently: true,
      },
    );
  if (!surface) throw new Error('This computer cannot read pictures.');
  surfaces.set(size, surface);
  const { x, y, side } = centreSquare(...sizeOf(source), crop);
  if (side === 0) throw new Error('The camera has no picture yet.');
  // A cut-out photo is described as if it stood on white.
  surface.fillStyle = 'white';
  surface.fillRect(0, 0, size, size);
  surface.imageSmoothingQuality = 'medium';
  surface.drawImage(source, x, y, side, side, 0, 0, size, size);
  return surface;
}

/** Reads the source once. The returned function is valid until the next call. */
function readScene(source: Picture): (crop: number) => VisionDescriptor {
  const scene = draw(source, 1, SCENE_SIDE_PX).canvas;
  const pixels = (crop: number) => draw(scene, crop, SIDE).getImageData(0, 0, SIDE, SIDE).data;
  const subject = findSubject(pixels(1));
  return (crop) => fingerprint(pixels(crop), subject, crop);
}

/** `crop` is the side of the centred square that is described, as a share of the shorter side. */
export const describe = (source: Picture, crop = DEFAULT_CROP): VisionDescriptor =>
  readScene(source)(crop);

export const describeVariants = (source: Picture, crops = SCAN_CROPS): VisionDescriptor[] =>
  crops.map(readScene(source));

/** `describe` for callers that wait: a failure rejects instead of throwing. */
export const embed = async (source: Picture, crop?: number): Promise<VisionDescriptor> =>
  describe(source, crop);
