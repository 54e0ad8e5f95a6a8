// The "Offers" button and its list of current offers.

import type { Offer } from '@shared/routes/offers';
import { useState } from 'react';
import { useCart } from '../../../features/cart/cart';
import { quiet } from '../../../lib/api';
import { money } from '../../../lib/format';
import { toast } from '../../../state';
import { Button, Modal } from '../../../ui';

function priceText({ kind, pricing, value }: Offer): string {
  if (kind === 'buyget') return 'Buy X, Get Y Free';
  if (pricing === 'percent') return `${value}% off`;
  return pricing === 'price' ? money(value) : `${money(value)} off`;
}

export function OfferPicker() {
  const [open, setOpen] = useState(false);
  const [offers, setOffers] = useState<readonly Offer[]>([]);
  const [busy, setBusy] = useState(false);

  async function run(task: () => Promise<void>, failure: string) {
    setBusy(true);
    await task().catch((error: Error) => toast.error(failure, error.message));
    setBusy(false);
  }

  const show = () =>
    run(async () => {
      const stored = await quiet('offers:list');
      const now = Date.now();
      setOffers(
        stored.filter(({ active, startsAt, endsAt }) => active && startsAt <= now && endsAt > now),
      );
      setOpen(true);
    }, 'Could not load offers.');

  const add = ({ id, name }: Offer) =>
    run(async () => {
      useCart.getState().addOffer(await quiet('offers:lines', { id }));
      setOpen(false);
      toast.success(`${name} added.`);
    }, 'Offer could not be added.');

  return (
    <>
      <Button size="sm" icon="tag" loading={busy && !open} onClick={show}>
        Offers
      </Button>
      <Modal
        open={open}
        onClose={() => {
          if (!busy) setOpen(false);
        }}
        title="Select combo or discount offer"
        icon="tag"
      >
        {offers.length === 0 ? (
          <p className="py-4 text-muted">
            No active offers. A manager can create them on the Sale page.
          </p>
        ) : (
          <div className="flex flex-col gap-2.5">
            {offers.map((offer) => (
              <Button
                key={offer.id}
                block
                size="lg"
                disabled={busy}
                onClick={() => add(offer)}
                className="h-auto! min-h-14 justify-start! py-3 text-left whitespace-normal!"
              >
                {offer.name} · {offer.items.length} products · {priceText(offer)}
              </Button>
            ))}
          </div>
        )}
      </Modal>
    </>
  );
}
