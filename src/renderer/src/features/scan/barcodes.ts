// Reads barcodes from a live picture, on this computer alone.
import { prepareZXingModule, type ReaderOptions, readBarcodes } from 'zxing-wasm/reader';
import readerFile from 'zxing-wasm/reader/zxing_reader.wasm?url';

const OPTIONS: ReaderOptions = {
  formats: ['EANUPC', 'Code128', 'Code39', 'Code93', 'ITF', 'DataBar', 'QRCode', 'DataMatrix'],
  maxNumberOfSymbols: 1,
};

/** Leaves the window time to draw between two looks. */
const PAUSE_MS = 80;

export interface Reading {
  stop: () => void;
}

/** Calls back with every code, again and again while it is in view. Fails when it can't start. */
export async function readFrom(
  video: HTMLVideoElement,
  onCode: (text: string) => void,
): Promise<Reading> {
  // The package would fetch its program from the internet.
  await prepareZXingModule({ overrides: { locateFile: () => readerFile }, fireImmediately: true });
  const canvas = document.createElement('canvas');
  const surface = canvas.getContext('2d', { willReadFrequently: true });
  if (!surface) throw new Error('This computer cannot read pictures.');

  let stopped = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  async function look(picture: CanvasRenderingContext2D): Promise<void> {
    const { videoWidth: width, videoHeight: height } = video;
    if (width > 0 && height > 0) {
      if (canvas.width !== width) canvas.width = width;
      if (canvas.height !== height) canvas.height = height;
      picture.drawImage(video, 0, 0);
      const [found] = await readBarcodes(picture.getImageData(0, 0, width, height), OPTIONS);
      if (found && !stopped) onCode(found.text);
    }
    if (!stopped) timer = setTimeout(look, PAUSE_MS, picture);
  }
  void look(surface);

  return {
    stop() {
      stopped = true;
      clearTimeout(timer);
    },
  };
}
