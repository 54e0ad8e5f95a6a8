// Today's metal rate, above a jeweller's tiles. Tapping it edits the rates.
import { useState } from 'react';
import { money } from '../../lib/format';
import { Button, Modal } from '../../ui';
import { findCard, perOf, purityOf, useRateCards } from './rate-cards';
import { TodayRates } from './TodayRates';

export function RatesButton({ onSaved }: { onSaved?: () => void }) {
  const [open, setOpen] = useState(false);
  const { data: cards = [], refresh } = useRateCards();
  const headline = findCard(cards, '22K') ?? cards.find((card) => perOf(card) === 'g');
  const text = headline
    ? `Rates · ${purityOf(headline)} ${money(headline.price)}/g`
    : "Today's rates";
  return (
    <>
      <Button
        icon="tag"
        aria-label={`${text}: Today's gold, silver and diamond rates`}
        className="h-12"
        onClick={() => setOpen(true)}
      >
        <span className="max-lg:hidden">{text}</span>
      </Button>
      <Modal
        open={open}
        onClose={() => setOpen(false)}
        title="Today's rates"
        subtitle="Change a rate and every piece re-prices at once."
        icon="tag"
        size="lg"
      >
        <TodayRates
          flat
          onSaved={() => {
            void refresh();
            onSaved?.();
            setOpen(false);
          }}
        />
      </Modal>
    </>
  );
}
