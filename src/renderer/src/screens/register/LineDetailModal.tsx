// One line of the ticket by itself: its note, its discount, its removal.
import { useState } from 'react';
import type { CartLine } from '../../../../shared/routes/orders';
import { money, num } from '../../lib/format';
import { Button, Input, Modal } from '../../ui';
import { useCart } from './cart';

export interface LineDetailModalProps {
  /** null is closed. */
  line: CartLine | null;
  onClose: () => void;
}

export function LineDetailModal({ line, onClose }: LineDetailModalProps) {
  // The words stay while the dialog leaves the screen.
  const [shown, setShown] = useState(line);
  const [note, setNote] = useState('');
  const [discount, setDiscount] = useState('');
  const [wasOpen, setWasOpen] = useState(false);
  if (wasOpen !== (line !== null)) {
    setWasOpen(line !== null);
    if (line) {
      setShown(line);
      setNote(line.notes ?? '');
      setDiscount(line.discount ? String(line.discount) : '');
    }
  }
  if (!shown) return null;
  const { lineId, name, unitPrice, qty } = shown;

  function save() {
    const { setLineNote, setLineDiscount } = useCart.getState();
    setLineNote(lineId, note);
    const amount = Number(discount);
    if (amount >= 0) setLineDiscount(lineId, amount);
    onClose();
  }

  function remove() {
    useCart.getState().removeLine(lineId);
    onClose();
  }

  return (
    <Modal
      open={line !== null}
      onClose={onClose}
      size="sm"
      title={name}
      subtitle={`${money(unitPrice)} · quantity ${num(qty)}`}
      footer={
        <div className="flex gap-2.5">
          <Button variant="danger" onClick={remove}>
            Remove line
          </Button>
          <span className="flex-1" />
          <Button onClick={onClose}>Cancel</Button>
          <Button variant="primary" type="submit" form="line-detail">
            Save
          </Button>
        </div>
      }
    >
      <form
        id="line-detail"
        noValidate
        className="flex flex-col gap-4"
        onSubmit={(event) => {
          event.preventDefault();
          save();
        }}
      >
        <Input
          label="Note for the kitchen or bar"
          placeholder="No ice, extra hot, allergy…"
          value={note}
          onChange={({ target }) => setNote(target.value)}
          data-autofocus
        />
        <Input
          label="Line discount"
          type="number"
          inputMode="decimal"
          step={0.01}
          min={0}
          placeholder="0.00"
          hint="Taken off this line before tax."
          value={discount}
          onChange={({ target }) => setDiscount(target.value)}
        />
      </form>
    </Modal>
  );
}
