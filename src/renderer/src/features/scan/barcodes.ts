// Decodes barcodes from a live video, entirely on this computer.
import {
  prepareZXingModule,
  purgeZXingModule,
  type ReaderOptions,
  type ReadResult,
  readBarcodes,
} from 'zxing-wasm/reader';
import readerFile from 'zxing-wasm/reader/zxing_reader.wasm?url';

const OPTIONS: ReaderOptions = {
  formats: ['EANUPC', 'Code128', 'Code39', 'Code93', 'ITF', 'DataBar', 'QRCode', 'DataMatrix'],
  maxNumberOfSymbols: 1,
};

/**
 * By default the library downloads its WebAssembly file from the internet. It compiles the file
 * again whenever it is given different overrides, so these are shared by every reader.
 */
const OVERRIDES = { locateFile: () => readerFile };

/** The pause between frames, which leaves the window time to paint. */
const PAUSE_MS = 80;

export interface BarcodeReader {
  stop: () => void;
}

/** A UPC-E code is decoded in its long form, which isn't the one printed under the bars. */
const printedCode = ({ format, text, extra }: ReadResult): string =>
  format === 'UPCE' ? JSON.parse(extra).UPCE : text;

/** Calls `onCode` for every frame that shows a code. Rejects if the decoder can't start. */
export async function startReader(
  video: HTMLVideoElement,
  onCode: (text: string) => void,
): Promise<BarcodeReader> {
  await prepareZXingModule({ overrides: OVERRIDES, fireImmediately: true }).catch((error) => {
    // The library would remember the failure, and a retry could never work.
    purgeZXingModule();
    throw error;
  });
  const canvas = document.createElement('canvas');
  const context = canvas.getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('This computer cannot read pictures.');

  let stopped = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  async function readFrame(picture: CanvasRenderingContext2D): Promise<void> {
    const { videoWidth: width, videoHeight: height } = video;
    if (width > 0 && height > 0) {
      if (canvas.width !== width) canvas.width = width;
      if (canvas.height !== height) canvas.height = height;
      picture.drawImage(video, 0, 0);
      const [found] = await readBarcodes(picture.getImageData(0, 0, width, height), OPTIONS);
      if (found && !stopped) onCode(printedCode(found));
    }
    if (!stopped) timer = setTimeout(readFrame, PAUSE_MS, picture);
  }
  void readFrame(context);

  return {
    stop() {
      stopped = true;
      clearTimeout(timer);
    },
  };
}
