// A discount on the whole ticket. A large one needs a manager.
import { useState } from 'react';
import { useCart } from '../../../features/cart/cart';
import { currencySymbol, money } from '../../../lib/format';
import { requestOverride, toast, useDraft } from '../../../state';
import { Button, Form, Input, Modal, Segmented } from '../../../ui';

type Kind = 'pct' | 'amount';

const KINDS = [
  { value: 'pct', label: 'Percentage' },
  { value: 'amount', label: 'Fixed amount' },
] as const;

const PRESETS: Record<Kind, readonly number[]> = { pct: [5, 10, 15, 20], amount: [1, 2, 5, 10] };

/** The largest discount that needs no manager's approval. */
const MAX_UNAPPROVED_PCT = 20;

const formatDiscount = (kind: Kind, value: number) => (kind === 'pct' ? `${value}%` : money(value));

export interface DiscountModalProps {
  open: boolean;
  onClose: () => void;
}

export function DiscountModal({ open, onClose }: DiscountModalProps) {
  // Kept between openings: a shop gives its discounts in one way.
  const [kind, setKind] = useState<Kind>('pct');
  const form = useDraft({ text: '' }, { open });
  const { text } = form.values;

  function set(amount: number, percent: number) {
    useCart.getState().setDiscount(amount, percent);
    onClose();
  }

  async function apply() {
    const value = Number(text);
    if (text === '' || !(value >= 0)) return;
    const { subtotal } = useCart.getState().totals;
    const limit = kind === 'pct' ? MAX_UNAPPROVED_PCT : (subtotal * MAX_UNAPPROVED_PCT) / 100;
    // The tolerance absorbs floating-point error, as in 20% of 5.50.
    const needsApproval = value - limit > 1e-9;
    if (needsApproval && !(await requestOverride(`Discount of ${formatDiscount(kind, value)}`)))
      return;
    if (kind === 'pct') set(0, value);
    else set(value, 0);
    toast.success('Discount applied.');
  }

  return (
    <Modal
      open={open}
      onClose={onClose}
      size="sm"
      title="Apply a discount"
      subtitle="Discounts over 20% need manager approval."
      icon="percent"
      footer={
        <>
          <Button className="mr-auto" onClick={() => set(0, 0)}>
            Remove discount
          </Button>
          <Button variant="primary" type="submit" form="ticket-discount" disabled={text === ''}>
            Apply
          </Button>
        </>
      }
    >
      <Form
        id="ticket-discount"
        noValidate
        className="flex flex-col gap-4"
        onSubmit={() => void apply()}
      >
        <Segmented block aria-label="Kind" value={kind} onChange={setKind} options={KINDS} />
        <Input
          aria-label={kind === 'pct' ? 'Percentage' : 'Fixed amount'}
          type="number"
          inputMode="decimal"
          step={0.01}
          min={0}
          suffix={kind === 'pct' ? '%' : currencySymbol()}
          placeholder={kind === 'pct' ? '10' : '5.00'}
          {...form.field('text')}
          data-autofocus
        />
        <div className="grid grid-cols-4 gap-2">
          {PRESETS[kind].map((value) => (
            <Button
              key={value}
              variant="soft"
              className="px-0!"
              onClick={() => form.set({ text: `${value}` })}
            >
              {formatDiscount(kind, value)}
            </Button>
          ))}
        </div>
      </Form>
    </Modal>
  );
}
