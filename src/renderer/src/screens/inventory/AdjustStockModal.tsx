// Changes one product's stock by an amount, or to a counted figure.
import type { Product } from '@shared/routes/catalog';
import type { StockMoveReason } from '@shared/routes/stock';
import { useId, useState } from 'react';
import { looksLikeBarcode } from '../../features/payment';
import { api } from '../../lib/api';
import { num } from '../../lib/format';
import { toast, useAction, useDraft, useLastValue } from '../../state';
import { Button, cx, Form, FormButtons, Input, Modal, Segmented, Select } from '../../ui';
import { signed } from './stock-display';

const REASONS: { value: StockMoveReason; label: string }[] = [
  { value: 'count', label: 'Stock count correction' },
  { value: 'delivery', label: 'Delivery received' },
  { value: 'waste', label: 'Waste or spoilage' },
  { value: 'damage', label: 'Damaged goods' },
  { value: 'transfer', label: 'Transfer to another branch' },
  { value: 'theft', label: 'Shrinkage' },
];

const QUICK_AMOUNTS = [-10, -1, 1, 10, 25];

const EMPTY_FORM = { mode: 'add' as 'add' | 'set', amount: '', expiry: '' };

interface AdjustStockModalProps {
  /** Null closes the dialog. */
  product: Product | null;
  onClose: () => void;
  onDone: () => Promise<void>;
}

export function AdjustStockModal({ product, onClose, onDone }: AdjustStockModalProps) {
  const formId = useId();
  const shown = useLastValue(product);
  const form = useDraft(EMPTY_FORM, { id: product?.id, open: product !== null });
  const [reason, setReason] = useState('count');
  const { mode, amount } = form.values;
  const current = shown?.stockQty ?? 0;
  const newLevel = (mode === 'add' ? current : 0) + (Number(amount) || 0);
  const isBarcode = looksLikeBarcode(amount, current);
  const hasAmount = amount !== '' && !isBarcode;
  const isRising = hasAmount && newLevel > current;

  const apply = useAction(
    async ({ id }: Product) => {
      const expiry = (isRising && form.values.expiry) || undefined;
      const send = mode === 'set' ? api.stock.set : api.stock.adjust;
      const updated = await send(id, Number(amount), reason, expiry);
      if (!updated) throw new Error('Product not found.');
    },
    {
      failure: 'Stock could not be adjusted.',
      async onDone(_, { name }) {
        toast.success(`${name} updated.`);
        await onDone();
        onClose();
      },
    },
  );

  return (
    <Modal
      open={product !== null}
      onClose={onClose}
      dismissible={!apply.busy}
      size="sm"
      icon="sliders"
      title="Adjust stock"
      subtitle={shown && `${shown.name} · currently ${num(current)} ${shown.unit}`}
      footer={
        <>
          <p role="status" className="min-w-0 flex-1 text-xs font-semibold text-muted">
            {hasAmount && (
              <>
                New level{' '}
                <span
                  className={cx(
                    'block truncate text-lg leading-tight font-bold',
                    newLevel < 0 ? 'text-danger' : 'text-brand-ink',
                  )}
                >
                  {num(newLevel)} {shown?.unit}
                </span>
              </>
            )}
          </p>
          <FormButtons
            onCancel={onClose}
            form={formId}
            icon="check"
            disabled={!hasAmount}
            loading={apply.busy}
          >
            Apply
          </FormButtons>
        </>
      }
    >
      <Form
        id={formId}
        noValidate
        className="flex flex-col gap-3.5"
        onSubmit={() => {
          if (!Number.isFinite(Number(amount))) toast.error('Enter a number.');
          else if (product) void apply.run(product);
        }}
      >
        <Segmented
          block
          aria-label="Kind of change"
          options={[
            { value: 'add', label: 'Add or remove' },
            { value: 'set', label: 'Set exact count' },
          ]}
          value={mode}
          onChange={(chosen) => form.set({ mode: chosen })}
        />
        <Input
          data-autofocus
          type="number"
          step={0.01}
          aria-label={mode === 'add' ? 'Quantity to add or remove' : 'Counted quantity'}
          placeholder={mode === 'add' ? '+10 or -3' : '48'}
          className="[&_input]:h-14 [&_input]:text-center [&_input]:text-xl [&_input]:font-bold [&_input]:placeholder:font-normal"
          error={isBarcode ? 'That was a barcode, not a quantity.' : null}
          {...form.field('amount')}
        />
        {mode === 'add' && (
          <div className="grid grid-cols-5 gap-2">
            {QUICK_AMOUNTS.map((quick) => (
              <Button key={quick} onClick={() => form.set({ amount: String(quick) })}>
                {signed(quick)}
              </Button>
            ))}
          </div>
        )}
        <Select
          label="Reason"
          options={REASONS}
          value={reason}
          onChange={({ target }) => setReason(target.value)}
        />
        {/* The reserved height keeps the quick amounts in place when this field appears. */}
        <div className="min-h-26">
          {isRising && (
            <Input
              type="date"
              label="Expiry date of this stock"
              hint="Optional. The new stock becomes its own batch; the batch that expires first is sold first."
              {...form.field('expiry')}
            />
          )}
        </div>
      </Form>
    </Modal>
  );
}
