// A product's batches in the order they are sold, each with its expiry date.
import type { StockBatch } from '@shared/routes/stock';
import { api } from '../../../lib/api';
import { dateTime, num } from '../../../lib/format';
import { toast, useAction, useLoad } from '../../../state';
import { Badge, cx, DateField, Panel } from '../../../ui';
import { expiryTone } from '../stock-display';

export function BatchesPanel({ productId, unit }: { productId: string; unit: string }) {
  const { data: batches = [], reload } = useLoad(() => api.stock.batches(productId), [productId]);
  const setExpiry = useAction(
    ({ id }: StockBatch, day: string) => api.stock.setBatchExpiry(id, day || null),
    {
      failure: 'Could not change the expiry.',
      onDone(_, { number }) {
        toast.success(`Batch ${number} expiry saved.`);
        return reload();
      },
    },
  );
  if (batches.length === 0) return null;

  return (
    <Panel
      title={
        <>
          Batches in stock <Badge tone="muted">{batches.length}</Badge>
        </>
      }
    >
      <ul aria-label="Batches in stock" className="flex flex-col gap-2">
        {batches.map((batch) => {
          const { number, qtyLeft, qtyIn, receivedBy, note } = batch;
          const expiry = expiryTone(batch.expiryDate);
          return (
            <li
              key={batch.id}
              className="flex items-start gap-3 rounded-field border border-line bg-surface p-3"
            >
              <span
                className={cx(
                  'grid size-10 shrink-0 place-items-center rounded-field font-bold',
                  number === 1 ? 'bg-brand text-on-brand' : 'bg-raised text-muted',
                )}
              >
                B{number}
              </span>
              <div className="min-w-0 flex-1">
                <p className="font-semibold">
                  Batch {number} · {num(qtyLeft)} {unit} left
                  {qtyIn !== qtyLeft && (
                    <span className="font-normal text-muted"> of {num(qtyIn)}</span>
                  )}
                </p>
                <p className="text-xs leading-snug wrap-anywhere text-muted">
                  Received {dateTime(batch.receivedAt)}
                  {receivedBy && ` by ${receivedBy}`}
                  {note && ` · ${note}`}
                </p>
                {number === 1 && batches.length > 1 && (
                  <p className="mt-1 text-xs font-semibold text-brand-ink">Sells first</p>
                )}
              </div>
              <div className="flex flex-col items-end gap-1.5">
                <DateField
                  look="button"
                  aria-label={`Batch ${number} expiry`}
                  placeholder="No expiry"
                  value={batch.expiryDate ?? ''}
                  onChange={(day) => setExpiry.run(batch, day)}
                />
                {expiry && <Badge tone={expiry.tone}>{expiry.text}</Badge>}
              </div>
            </li>
          );
        })}
      </ul>
    </Panel>
  );
}
