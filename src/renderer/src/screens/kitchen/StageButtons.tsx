// The buttons with which this user can move a ticket on, send it back, or open its order.
import { isInKitchen, isInTeam, NEXT_STATE, type Team } from '@shared/kitchen';
import type { Role } from '@shared/roles';
import type { KitchenTicket, KitchenTicketState } from '@shared/routes/kitchen';
import { useNavigate } from 'react-router';
import { openBill } from '../../features/cart/open-bill';
import { api } from '../../lib/api';
import { money } from '../../lib/format';
import { useAction } from '../../state';
import { Button, type ButtonProps } from '../../ui';

interface Step {
  team: Team;
  label: string;
  variant: ButtonProps['variant'];
}

/** The main button in each state. A state without a next one opens the order on the register. */
const STEPS: Record<KitchenTicketState, Step> = {
  queued: { team: 'kitchen', label: 'Accept & start cooking', variant: 'primary' },
  preparing: { team: 'kitchen', label: 'Mark ready', variant: 'soft' },
  ready: { team: 'service', label: 'Collected & served', variant: 'soft' },
  served: { team: 'service', label: 'Send bill to counter', variant: 'ghost' },
  bill_requested: { team: 'counter', label: 'Open bill', variant: 'soft' },
  returned: { team: 'service', label: 'Change order and resend', variant: 'primary' },
};

export interface StageButtonsProps {
  ticket: KitchenTicket;
  role: Role;
  onMoved: () => Promise<void>;
  onSendBack: () => void;
}

export function StageButtons({ ticket, role, onMoved, onSendBack }: StageButtonsProps) {
  const { orderId, state, total } = ticket;
  const navigate = useNavigate();
  const move = useAction((to: KitchenTicketState) => api.kitchen.state(orderId, to), {
    onDone: onMoved,
  });
  const { team, label, variant } = STEPS[state];
  if (!isInTeam(role, team)) {
    if (state !== 'returned') return null;
    return <p className="mt-auto text-base text-muted">Waiting for service to change the order.</p>;
  }

  async function advance() {
    const next = NEXT_STATE[state];
    if (next) await move.run(next);
    else if (await openBill({ orderId })) await navigate('/sell');
  }

  return (
    <div
      // New buttons, so that a double tap can't take two steps.
      key={state}
      data-avoid-toasts
      className="mt-auto flex flex-wrap gap-2 pt-1 @max-xs:-mx-1 @max-xs:gap-1.5"
    >
      <Button
        size="lg"
        variant={variant}
        className="grow-[6] px-4! low:h-12 @max-xs:px-2! @max-xs:text-sm"
        disabled={move.busy}
        onClick={advance}
      >
        {state === 'bill_requested' ? `${label} - ${money(total)}` : label}
      </Button>
      {isInKitchen(state) && (
        <Button
          size="lg"
          variant="danger"
          className="grow px-4! low:h-12 @max-xs:px-1.5! @max-xs:text-sm"
          disabled={move.busy}
          onClick={onSendBack}
        >
          Send back
        </Button>
      )}
    </div>
  );
}
