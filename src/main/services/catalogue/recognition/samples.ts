// Teaches, lists and deletes the samples by which the camera recognises products.
import type { CataloguePhoto, SampleInput, VisionStats, VisionVector } from '@shared/routes/vision';
import { DESCRIPTOR_LENGTH, MIN_SAMPLES_HINT } from '@shared/vision';
import { sql, transaction } from '../../../database/sql';
import { audit } from '../../core/audit';
import { newId } from '../../core/new-id';
import { isSavedAs, removeImage } from '../picture-files';
import { getProduct } from '../product-row';
import { NOT_CUSTOM_PRICE } from '../products';
import { normalise, toBlob } from './vectors';

const MIN_DIMS = 16;
const SAMPLES_PER_PHOTO = 3;
const MAX_PENDING_PHOTOS = 1000;
const AUTO_LABEL = 'Auto catalogue photo';

export function teachProduct(input: SampleInput, userId: string): VisionVector {
  const { productId, vector } = input;
  if (!Array.isArray(vector) || vector.length < MIN_DIMS) {
    throw new Error('That image did not produce a usable descriptor. Try a clearer, closer photo.');
  }
  const product = getProduct(productId);
  if (!product) throw new Error('Product not found.');
  const sample: VisionVector = {
    id: newId(),
    productId,
    productName: product.name,
    dims: vector.length,
    sourceImage: input.sourceImage || null,
    label: input.label || null,
    createdAt: Date.now(),
  };
  sql(
    `INSERT INTO product_vectors (id, product_id, vector, dims, source_image, label, created_at)
     VALUES (@id, @productId, @blob, @dims, @sourceImage, @label, @createdAt)`,
  ).run({ ...sample, blob: toBlob(normalise(vector)) });
  audit(userId, 'vision.taught', 'product', productId, { dims: sample.dims, label: sample.label });
  return sample;
}

const isDescriptor = (value: unknown): boolean =>
  Array.isArray(value) && value.length === DESCRIPTOR_LENGTH && value.every(Number.isFinite);

/** Replaces the samples made from the product's photo. Those taught by hand stay. */
export function cataloguePhotoSamples(
  { productId, sourceImage, vectors }: CataloguePhoto & { vectors: number[][] },
  userId: string,
): void {
  const isValid =
    Array.isArray(vectors) && vectors.length === SAMPLES_PER_PHOTO && vectors.every(isDescriptor);
  if (!isValid) throw new Error('Invalid catalogue photo descriptors.');
  transaction(() => {
    const product = getProduct(productId);
    if (!product?.active || !sourceImage || product.imagePath !== sourceImage) {
      throw new Error('The product photo has changed. Try again.');
    }
    sql(`DELETE FROM product_vectors WHERE product_id = ? AND label LIKE '${AUTO_LABEL}%'`).run(
      productId,
    );
    for (const [i, vector] of vectors.entries()) {
      teachProduct({ productId, vector, sourceImage, label: `${AUTO_LABEL} ${i + 1}` }, userId);
    }
  });
}

/** The products whose current photo has no automatic samples yet. */
export function pendingCataloguePhotos(): CataloguePhoto[] {
  return sql<CataloguePhoto>(
    `SELECT p.id AS productId, p.image_path AS sourceImage FROM products p
     WHERE p.active = 1 AND p.image_path <> '' AND NOT EXISTS (
       SELECT 1 FROM product_vectors v WHERE v.product_id = p.id AND v.source_image = p.image_path
         AND v.dims = ${DESCRIPTOR_LENGTH} AND v.label LIKE '${AUTO_LABEL}%')
     LIMIT ${MAX_PENDING_PHOTOS}`,
  ).all();
}

/** Newest first; of every product unless one is given. */
export function listVectors(productId?: string | null): VisionVector[] {
  return sql<VisionVector>(
    `SELECT v.id, v.product_id AS productId, p.name AS productName, v.dims,
       nullif(v.source_image, '') AS sourceImage, nullif(v.label, '') AS label,
       v.created_at AS createdAt
     FROM product_vectors v JOIN products p ON p.id = v.product_id
     ${productId ? 'WHERE v.product_id = @productId' : ''}
     ORDER BY v.created_at DESC, v.rowid DESC`,
  ).all({ productId });
}

/** Also removes the pictures that the studio stored for them, unless something still shows one. */
function deleteSamples(column: 'id' | 'product_id', value: string): void {
  const deleted = sql<{ productId: string; path: string | null }>(
    `DELETE FROM product_vectors WHERE ${column} = ?
     RETURNING product_id AS productId, source_image AS path`,
  ).all(value);
  const isShown = sql(
    `SELECT 1 FROM product_vectors WHERE product_id = @productId AND source_image = @path
     UNION ALL SELECT 1 FROM products WHERE image_path = @path`,
  );
  for (const { productId, path } of deleted) {
    // The path came with the request, so it could name any file, such as the shop's logo.
    const isOwn = path && (isSavedAs(path, productId) || isSavedAs(path, `vision-${productId}`));
    if (isOwn && !isShown.get({ productId, path })) removeImage(path);
  }
}

export function deleteVector(vectorId: string, userId: string): void {
  deleteSamples('id', vectorId);
  audit(userId, 'vision.vector_deleted', 'vector', vectorId);
}

export function forgetProduct(productId: string, userId: string): void {
  deleteSamples('product_id', productId);
  audit(userId, 'vision.product_forgotten', 'product', productId);
}

type Counts = Omit<VisionStats, 'needsMoreSamples'>;

export function stats(): VisionStats {
  const counts = sql<Counts>(
    `SELECT count(DISTINCT product_id) AS taughtProducts, count(*) AS totalVectors,
       (SELECT count(*) FROM products p WHERE p.active = 1 AND ${NOT_CUSTOM_PRICE}
          AND NOT EXISTS (SELECT 1 FROM product_vectors v WHERE v.product_id = p.id)
       ) AS untaughtProducts
     FROM product_vectors`,
  ).get() as Counts;
  const needsMoreSamples = sql<VisionStats['needsMoreSamples'][number]>(
    `SELECT p.id AS productId, p.name, taught.samples
     FROM (SELECT product_id, count(*) AS samples FROM product_vectors GROUP BY product_id) taught
     JOIN products p ON p.id = taught.product_id
     WHERE p.active = 1 AND taught.samples < ${MIN_SAMPLES_HINT} ORDER BY taught.samples, p.name`,
  ).all();
  return { ...counts, needsMoreSamples };
}
