// The "Offers" button and its list of current offers.

import type { Offer } from '@shared/routes/offers';
import { plural } from '@shared/words';
import { useState } from 'react';
import { useCart } from '../../../features/cart/cart';
import { api } from '../../../lib/api';
import { money } from '../../../lib/format';
import { toast, useAction } from '../../../state';
import { Button, ChoiceCard, EmptyState, Modal } from '../../../ui';

function priceText({ kind, pricing, value }: Offer): string {
  if (kind === 'buyget') return 'Buy X, Get Y Free';
  if (pricing === 'percent') return `${value}% off`;
  return pricing === 'price' ? money(value) : `${money(value)} off`;
}

export function OfferPicker() {
  const [open, setOpen] = useState(false);
  const [offers, setOffers] = useState<readonly Offer[]>([]);

  const show = useAction(() => api.offers.list(), {
    failure: 'Could not load offers.',
    opens: true,
    onDone(stored) {
      const now = Date.now();
      setOffers(
        stored.filter(({ active, startsAt, endsAt }) => active && startsAt <= now && endsAt > now),
      );
      setOpen(true);
    },
  });

  const add = useAction(({ id }: Offer) => api.offers.lines(id), {
    failure: 'Offer could not be added.',
    onDone(lines, { name }) {
      useCart.getState().addOffer(lines);
      setOpen(false);
      toast.success(`${name} added.`);
    },
  });

  return (
    <>
      <Button size="sm" icon="tag" loading={show.busy} onClick={show.run}>
        Offers
      </Button>
      <Modal
        open={open}
        onClose={() => {
          if (!add.busy) setOpen(false);
        }}
        title="Select combo or discount offer"
        icon="tag"
      >
        {offers.length === 0 ? (
          <EmptyState
            icon="tag"
            title="No active offers. A manager can create them on the Sale page."
          />
        ) : (
          <div className="flex flex-col gap-2.5">
            {offers.map((offer) => (
              <ChoiceCard
                key={offer.id}
                disabled={add.busy}
                onClick={() => add.run(offer)}
                className="flex min-h-16 items-center gap-4 px-4 py-3"
              >
                <span className="min-w-0 flex-1">
                  <span className="block font-semibold wrap-anywhere text-ink">{offer.name}</span>
                  <span className="sr-only"> · </span>
                  <span className="block text-xs text-muted">
                    {plural(offer.items.length, 'product')}
                  </span>
                </span>
                <span className="sr-only"> · </span>
                <span className="text-base font-bold text-brand-ink">{priceText(offer)}</span>
              </ChoiceCard>
            ))}
          </div>
        )}
      </Modal>
    </>
  );
}
