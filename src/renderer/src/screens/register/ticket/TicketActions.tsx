// The ticket's action menu: discount, park and clear.

import { hasKitchen, isInKitchen } from '@shared/kitchen';
import { useCart } from '../../../features/cart/cart';
import { leaveOrder } from '../../../features/cart/park';
import { swapTicket } from '../../../features/cart/turns';
import { api } from '../../../lib/api';
import { requestOverride, toast, useApp } from '../../../state';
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

const HOW_TO_VOID = 'To call it off, a manager voids it under Receipts.';

async function isWithKitchen(orderId: string): Promise<boolean> {
  if (!hasKitchen(useApp.getState().settings?.businessType)) return false;
  const sent = (await api.kitchen.list()).find((ticket) => ticket.orderId === orderId);
  return sent !== undefined && (isInKitchen(sent.state) || sent.state === 'ready');
}

export function TicketActions({ open, onClose, empty, onDiscount, onPark }: TicketActionsProps) {
  const closeAnd = (action?: () => void) => () => {
    onClose();
    action?.();
  };

  async function clearTicket() {
    if (
      useCart.getState().lines.length > MAX_UNAPPROVED_LINES &&
      !(await requestOverride('Clearing a ticket of 4+ lines'))
    ) {
      return;
    }
    await swapTicket(async () => {
      // Only now: it may have been sent to the kitchen for the first time just before.
      const { orderId } = useCart.getState();
      const isCooking = orderId !== null && (await isWithKitchen(orderId));
      const place = await leaveOrder();
      onClose();
      if (!place) toast.info('Ticket cleared.');
      else if (isCooking) toast.warn(`${place} It is still in the kitchen.`, HOW_TO_VOID);
      else toast.info(place, HOW_TO_VOID);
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
