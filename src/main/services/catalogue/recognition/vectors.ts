// Scales descriptors to unit length and converts them to and from their stored form.
import { listOf } from '@shared/values';

const FLOAT_BYTES = 4;

export function normalise(descriptor: unknown): Float64Array {
  const values = Float64Array.from(listOf(descriptor), (value) =>
    typeof value === 'number' ? value : Number.NaN,
  );
  const length = Math.sqrt(values.reduce((sum, value) => sum + value * value, 0));
  if (length === 0 || !Number.isFinite(length)) {
    throw new Error('Received an empty image descriptor from the camera.');
  }
  return values.map((value) => value / length);
}

/** Little-endian single-precision floats, without a header. */
export function toBlob(vector: Float64Array): Buffer {
  const blob = Buffer.alloc(vector.length * FLOAT_BYTES);
  for (const [i, value] of vector.entries()) blob.writeFloatLE(value, i * FLOAT_BYTES);
  return blob;
}

/** Copies the bytes, because a blob may start at an offset where floats can't be viewed. */
export function fromBlob(blob: Uint8Array): Float32Array {
  return new Float32Array(new Uint8Array(blob).buffer, 0, Math.floor(blob.length / FLOAT_BYTES));
}
