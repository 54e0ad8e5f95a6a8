// Finds the product that a camera frame shows, by its look or by the text on its label.
import { setImmediate as nextTurn } from 'node:timers/promises';
import type { Product } from '@shared/routes/catalog';
import type { VisionCandidate, VisionMatch } from '@shared/routes/vision';
import { trimmed } from '@shared/values';
import { sql } from '../../../database/sql';
import { currentBranch } from '../../core/active-branch';
import { pinBusiness } from '../../core/pin-business';
import { getSetting } from '../../core/settings';
import { SELLABLE_HERE } from '../branch-view';
import { getProduct } from '../product-row';
import { containing } from '../search';
import { type Sample, samplesByProduct } from './sample-cache';
import { normalise } from './vectors';

const MAX_CANDIDATES = 5;
const AMBIGUITY_MARGIN = 0.03;
const MIN_WORD_LENGTH = 3;
const MAX_WORDS = 8;
/** About a millisecond of comparing, after which a waiting sale gets its turn. */
const SCORED_PRODUCTS_PER_TURN = 500;

/** Four running sums, so that no addition has to wait for the one before it. */
function dot(a: Float64Array, b: Float32Array): number {
  let s0 = 0;
  let s1 = 0;
  let s2 = 0;
  let s3 = 0;
  let i = 0;
  for (; i + 3 < a.length; i += 4) {
    s0 += (a[i] as number) * (b[i] as number);
    s1 += (a[i + 1] as number) * (b[i + 1] as number);
    s2 += (a[i + 2] as number) * (b[i + 2] as number);
    s3 += (a[i + 3] as number) * (b[i + 3] as number);
  }
  for (; i < a.length; i++) s0 += (a[i] as number) * (b[i] as number);
  return s0 + s1 + s2 + s3;
}

/** Each product competes with its best sample only, so the runner-up is always another product. */
function addCandidates(best: VisionCandidate[], query: Float64Array, products: Sample[][]): void {
  for (const samples of products) {
    let score = best[MAX_CANDIDATES - 1]?.score ?? Number.NEGATIVE_INFINITY;
    let closest: Sample | undefined;
    for (const sample of samples) {
      if (sample.vector.length !== query.length) continue;
      const similarity = dot(query, sample.vector);
      if (similarity > score) [score, closest] = [similarity, sample];
    }
    if (!closest) continue;
    const { productId, productName, vectorId, sourceImage } = closest;
    best.push({ productId, productName, score, vectorId, sourceImage });
    best.sort((a, b) => b.score - a.score).splice(MAX_CANDIDATES);
  }
}

async function bestCandidates(descriptor: unknown): Promise<VisionCandidate[]> {
  const products = await samplesByProduct();
  if (products.length === 0) return [];
  const query = normalise(descriptor);
  const best: VisionCandidate[] = [];
  for (let first = 0; first < products.length; first += SCORED_PRODUCTS_PER_TURN) {
    if (first > 0) await nextTurn();
    addCandidates(best, query, products.slice(first, first + SCORED_PRODUCTS_PER_TURN));
  }
  return best;
}

export async function match(descriptor: unknown, givenThreshold?: unknown): Promise<VisionMatch> {
  const business = pinBusiness();
  const threshold =
    typeof givenThreshold === 'number' ? givenThreshold : getSetting('visionThreshold');
  const candidates = await bestCandidates(descriptor);
  business.assertOpen();
  const [best, runnerUp] = candidates;
  const confidence = best?.score ?? 0;
  const ambiguous = runnerUp !== undefined && confidence - runnerUp.score < AMBIGUITY_MARGIN;
  const product = best && confidence >= threshold && !ambiguous ? getProduct(best.productId) : null;
  return { matched: product !== null, product, confidence, ambiguous, candidates, threshold };
}

/** The products whose name, SKU or barcode holds the most words of the text, best first. */
export function matchText(text: unknown): Product[] {
  const words = trimmed(text)
    .split(/[^\p{L}\p{N}]+/u)
    .filter((word) => word.length >= MIN_WORD_LENGTH)
    .slice(0, MAX_WORDS);
  const points = new Map<string, number>();
  for (const word of words) {
    const { test, pattern } = containing(word, '@like');
    const withWord = sql<string>(
      `SELECT p.id FROM products p WHERE ${SELLABLE_HERE} AND
         (p.name ${test} OR p.sku ${test} OR p.barcode = @word)`,
    ).pluck();
    for (const id of withWord.all({ word, like: pattern, branch: currentBranch() })) {
      points.set(id, (points.get(id) ?? 0) + 1);
    }
  }
  return [...points]
    .sort(([, a], [, b]) => b - a)
    .slice(0, MAX_CANDIDATES)
    .flatMap(([id]) => getProduct(id) ?? []);
}
