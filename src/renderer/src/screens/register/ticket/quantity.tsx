// A line's quantity controls: minus, plus, a text field and delete. They don't work for a room's
// charges, which follow the stay: the payment would bring back what was changed here.
import { isStayCharge } from '@shared/kitchen';
import { round3 } from '@shared/numbers';
import type { CartLine } from '@shared/routes/orders';
import { useRef, useState } from 'react';
import { useCart } from '../../../features/cart/cart';
import { IconButton, plainNumber } from '../../../ui';

/** Parses a typed quantity. Returns null unless it is a positive number. */
export function parseQty(text: string): number | null {
  const qty = round3(Number(plainNumber(text)));
  return qty > 0 ? qty : null;
}

function QtyInput({ line }: { line: CartLine }) {
  const { lineId, name, qty } = line;
  /** The text being typed. It is discarded if the line's quantity changes meanwhile. */
  const [draft, setDraft] = useState<{ text: string; qty: number } | null>(null);
  const cancelled = useRef(false);

  function commit() {
    const typed = draft && !cancelled.current ? parseQty(draft.text) : null;
    cancelled.current = false;
    setDraft(null);
    if (typed !== null && draft?.qty === qty && typed !== qty) {
      useCart.getState().setQty(lineId, typed);
    }
  }

  const text = draft?.qty === qty ? draft.text : String(qty);
  return (
    <input
      type="text"
      inputMode="decimal"
      aria-label={`Quantity of ${name}`}
      title="Type a quantity"
      value={text}
      style={{ width: `${text.length + 1.5}ch` }}
      onFocus={(event) => event.target.select()}
      onChange={({ target }) => {
        setDraft({ text: target.value.replace(/[^\d.,]/g, '').slice(0, 9), qty });
      }}
      onBlur={commit}
      onKeyDown={({ key, currentTarget }) => {
        if (key !== 'Enter' && key !== 'Escape') return;
        cancelled.current = key === 'Escape';
        currentTarget.blur();
      }}
      className="control h-8 min-w-11 rounded-field border border-transparent bg-transparent text-center text-base font-semibold text-ink hover:border-line focus:border-line focus:bg-surface"
    />
  );
}

function StepButton({ kind, onClick }: { kind: 'plus' | 'minus'; onClick: () => void }) {
  return (
    <IconButton
      icon={kind}
      size="sm"
      label={kind === 'plus' ? 'Increase quantity' : 'Decrease quantity'}
      onClick={onClick}
      // No taller than it looks, because the bin is right above it.
      className="after:h-full!"
    />
  );
}

export function Quantity({ line }: { line: CartLine }) {
  const step = (by: number) => () => useCart.getState().bumpQty(line.lineId, by);
  return (
    <fieldset disabled={isStayCharge(line)} className="flex items-center gap-0.5">
      <StepButton kind="minus" onClick={step(-1)} />
      <QtyInput line={line} />
      <StepButton kind="plus" onClick={step(1)} />
    </fieldset>
  );
}

export function DeleteLine({ line }: { line: CartLine }) {
  return (
    <IconButton
      icon="trash"
      size="sm"
      variant="plain"
      label={`Delete ${line.name}`}
      title="Delete item"
      disabled={isStayCharge(line)}
      onClick={() => useCart.getState().removeLine(line.lineId)}
      className="hover:bg-danger-soft! hover:text-danger!"
    />
  );
}
