// The ticket's action menu: discount, park and clear.

import { swapTicket, useCart } from '../../../features/cart/cart';
import { leaveOrder } from '../../../features/cart/park';
import { requestOverride, toast } from '../../../state';
import { Button, Modal } from '../../../ui';

export interface TicketActionsProps {
  open: boolean;
  onClose: () => void;
  empty: boolean;
  onDiscount: () => void;
  onPark?: () => void;
}

/** Clearing a longer ticket needs a manager, because it could hide a cash sale. */
const MAX_UNAPPROVED_LINES = 3;

export function TicketActions({ open, onClose, empty, onDiscount, onPark }: TicketActionsProps) {
  const closeAnd = (action?: () => void) => () => {
    onClose();
    action?.();
  };

  async function clearTicket() {
    const { lines } = useCart.getState();
    if (
      lines.length > MAX_UNAPPROVED_LINES &&
      !(await requestOverride('Clearing a ticket of 4+ lines'))
    ) {
      return;
    }
    await swapTicket(async () => {
      const place = await leaveOrder();
      onClose();
      toast.info(place ?? 'Ticket cleared.');
    });
  }

  return (
    <Modal open={open} onClose={onClose} size="sm" title="Ticket actions">
      <div className="flex flex-col gap-2.5">
        <Button block size="lg" icon="percent" disabled={empty} onClick={closeAnd(onDiscount)}>
          Apply a discount
        </Button>
        <Button block size="lg" icon="pause" disabled={empty || !onPark} onClick={closeAnd(onPark)}>
          Park this ticket
        </Button>
        <Button
          block
          size="lg"
          variant="danger"
          icon="trash"
          disabled={empty}
          onClick={clearTicket}
        >
          Clear the ticket
        </Button>
      </div>
    </Modal>
  );
}
