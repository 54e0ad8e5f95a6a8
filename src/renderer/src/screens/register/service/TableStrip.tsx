// Shows which table, room, studio or bay the ticket belongs to.

import type { SpaceWords } from '@shared/business';
import { plural } from '@shared/words';
import { motion } from 'motion/react';
import { useNavigate } from 'react-router';
import { useCart } from '../../../features/cart/cart';
import { partyLabel } from '../../../features/spaces/labels';
import { money } from '../../../lib/format';
import { toast } from '../../../state';
import { Badge, Button, cx, Icon, springSnappy } from '../../../ui';

export function TableStrip({ words }: { words: SpaceWords }) {
  const isBound = useCart((cart) => cart.tableSessionId !== null);
  const label = useCart((cart) => cart.tableLabel);
  const summary = useCart(
    ({ guests, lines, totals }) =>
      `${partyLabel(guests, words)} · ${plural(lines.length, 'line')} · ${money(totals.total)}`,
  );
  const navigate = useNavigate();
  const space = words.one.toLowerCase();

  function detach() {
    useCart.getState().setTable(null, null, 1);
    useCart.getState().setActiveSeat(null);
    toast.info(`Ticket detached from the ${space}.`);
  }

  return (
    <motion.section
      aria-label={words.one}
      initial={{ opacity: 0, y: -8 }}
      animate={{ opacity: 1, y: 0 }}
      transition={springSnappy}
      className={cx(
        '@container flex shrink-0 items-center gap-3 border-b border-line px-5 py-2 low:py-1 narrow:gap-2 narrow:px-3',
        isBound ? 'bg-brand-soft text-brand-ink' : 'bg-warn-soft text-warn',
      )}
    >
      <Icon name="table" size={22} className="narrow:hidden" />
      <div className="min-w-0 flex-1 items-baseline gap-x-3 @xl:low:flex">
        <p className="line-clamp-2 text-base leading-5 font-bold wrap-anywhere">
          {isBound ? (label ?? words.one) : `No ${space} selected`}
        </p>
        <p className="text-xs @xl:low:truncate">
          {isBound ? summary : 'This ticket will be rung up as a counter order.'}
        </p>
      </div>
      {isBound && (
        <Badge icon="check" className="bg-surface @max-xl:hidden">
          In service
        </Badge>
      )}
      <Button size="sm" icon="table" onClick={() => navigate('/floor')}>
        {isBound ? `Change ${space}` : words.occupy}
      </Button>
      {isBound && (
        <Button size="sm" variant="plain" className="px-2! text-brand-ink!" onClick={detach}>
          Detach
        </Button>
      )}
    </motion.section>
  );
}
