// Today's metal rate, above a jeweller's tiles. Tapping it edits the rates.
import { money } from '../../lib/format';
import { useOpened } from '../../state';
import { Button, Modal } from '../../ui';
import { findCard, perOf, purityOf, useRateCards } from './rate-cards';
import { TodayRates } from './TodayRates';

export function RatesButton({ onSaved }: { onSaved?: () => void }) {
  const [opened, open, close] = useOpened<true>();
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
        onClick={() => open(true)}
      >
        <span className="max-lg:hidden">{text}</span>
      </Button>
      <Modal
        open={opened !== null}
        onClose={close}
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
            close();
          }}
        />
      </Modal>
    </>
  );
}
