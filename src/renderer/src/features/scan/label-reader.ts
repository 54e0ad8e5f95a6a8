// Reads the text on a label. The OCR engine and its data ship with the page and load on first use.
import dataFile from '@tesseract.js-data/eng/4.0.0_best_int/eng.traineddata.gz?url';
import { createWorker, OEM, type Worker } from 'tesseract.js';
import workerFile from 'tesseract.js/dist/worker.min.js?url';
import coreFile from 'tesseract.js-core/tesseract-core-simd-lstm.wasm.js?url';

let engine: Promise<Worker> | null = null;

function startEngine(): Promise<Worker> {
  return new Promise((resolve, reject) => {
    const fail = (cause: unknown) =>
      reject(new Error('The text reader could not be started.', { cause }));
    createWorker('eng', OEM.LSTM_ONLY, {
      workerPath: workerFile,
      corePath: coreFile,
      // The library appends its own file name, which the "?" turns into an ignored query.
      langPath: `${dataFile}?`,
      workerBlobURL: false,
      cacheMethod: 'none',
      // If the data fails to load, `createWorker` never settles and only this handler is called.
      errorHandler: fail,
    }).then(resolve, fail);
  });
}

export async function readText(picture: HTMLCanvasElement): Promise<string> {
  engine ??= startEngine();
  const worker = await engine.catch((error) => {
    engine = null;
    throw error;
  });
  const { data } = await worker.recognize(picture);
  return data.text.trim();
}
