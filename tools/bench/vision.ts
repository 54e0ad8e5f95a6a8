// Matching one camera frame against 2,000 taught products, against a bare loop over their samples.
import { DESCRIPTOR_LENGTH } from '@shared/vision';
import { openShop } from '../../test/shop';
import { startTill } from '../../test/till';
import { compare, report } from './harness';

/**
 * Teaches the till 6,000 random vectors and keeps a copy of them, then times a match request
 * against a plain scan of the copies. The query is one of the taught vectors, so the till has to
 * report a match.
 */
const PRODUCTS = 2000;
const SAMPLES_EACH = 3;

const randomDescriptor = () => Array.from({ length: DESCRIPTOR_LENGTH }, () => Math.random() - 0.5);

const till = await startTill();
const { manager, cashier } = await openShop(till);
const samples: Float32Array[] = [];
for (let i = 0; i < PRODUCTS; i++) {
  const { id } = await till.ask('catalog:saveProduct', { name: `Product ${i}`, price: 1 }, manager);
  for (const vector of Array.from({ length: SAMPLES_EACH }, randomDescriptor)) {
    await till.ask('vision:teach', { productId: id, vector }, manager);
    // Kept in 32-bit floats, so the baseline scans compact arrays and not the number lists sent to
    // the till.
    samples.push(Float32Array.from(vector));
  }
}

/**
 * Index 2000 is 3 × 666 + 2, the third sample of Product 666.
 */
const vector = Array.from(samples[PRODUCTS] ?? []);
const query = Float64Array.from(vector);

/**
 * Scores each sample by its dot product with the query and keeps the highest, without stopping
 * early.
 */
function bareLoop(): number {
  let best = Number.NEGATIVE_INFINITY;
  for (const sample of samples) {
    let score = 0;
    for (let i = 0; i < query.length; i++) score += (query[i] as number) * (sample[i] as number);
    if (score > best) best = score;
  }
  return best;
}

async function match(): Promise<void> {
  const { matched } = await till.ask('vision:match', { vector }, cashier);
  // A miss must fail the bench, or a quick wrong answer would look like a good time.
  if (!matched) throw new Error('A taught sample was not recognised.');
}

report({
  what: 'one camera match among 2,000 products of three samples',
  ...(await compare(match, bareLoop, { rounds: 100 })),
  unit: 'ms',
  against: 'a bare loop over the same vectors',
  target: 1.5,
});
await till.stop();
