// The drawer that shows one order and offers what its status still allows.
import { isStepAllowed, isUnsettled } from '@shared/order-steps';
import type { Order } from '@shared/routes/orders';
import { useNavigate } from 'react-router';
import { openBill } from '../../features/cart/open-bill';
import { EmailInvoice, WhatsAppInvoice } from '../../features/sharing';
import { dateTime, relative } from '../../lib/format';
import { useAction, useLastValue } from '../../state';
import { Button, Drawer } from '../../ui';
import { OrderContents } from './OrderContents';
import { reprint, savePdf, voidTicket } from './order-actions';
import { modeOf } from './status';

/**
 * Shows one order in a drawer, with its contents and sharing in the body and its actions in the
 * footer. The order's status decides which actions appear. Voiding and e-mailing report through
 * onChanged so that the parent can refresh, while actions that lead to another screen close the
 * drawer before navigating.
 */
interface OrderDetailProps {
  /** Null closes the drawer. */
  order: Order | null;
  onClose: () => void;
  onRefund: (order: Order) => void;
  /** Called after a void, and after the bill was e-mailed. */
  onChanged: () => Promise<void>;
}

export function OrderDetail(props: OrderDetailProps) {
  // The last order is kept so that the drawer still has content once the prop is null; null is
  // returned only if no order has been given yet. The keys on the order id below reset the buttons
  // and the sharing forms when another order is shown.
  const order = useLastValue(props.order);
  if (!order) return null;
  const billedBy = order.userName ? ` · billed by ${order.userName}` : '';
  return (
    <Drawer
      open={props.order !== null}
      onClose={props.onClose}
      width={520}
      icon="receipt"
      title={order.orderNo}
      subtitle={`${dateTime(order.createdAt)} · ${modeOf(order)}${billedBy}`}
      footer={<OrderButtons key={order.id} {...props} order={order} />}
    >
      <div key={order.id} className="flex flex-col gap-5">
        <OrderContents order={order} />
        {!isUnsettled(order.status) && order.status !== 'void' && (
          <Sharing order={order} onEmailed={props.onChanged} />
        )}
      </div>
    </Drawer>
  );
}

/**
 * Offered only for an order that is settled and not void. The line about the last e-mail needs
 * both the address and the time.
 */
function Sharing({ order, onEmailed }: { order: Order; onEmailed: () => Promise<void> }) {
  const { id, emailedTo, emailedAt } = order;
  return (
    <section aria-label="Share this bill" className="flex flex-col gap-2.5">
      <EmailInvoice compact orderId={id} initialTo={emailedTo} onSent={() => void onEmailed()} />
      <WhatsAppInvoice orderId={id} />
      {emailedTo && emailedAt && (
        <p className="text-xs text-muted wrap-anywhere">
          Last emailed to <b className="text-ink">{emailedTo}</b> {relative(emailedAt)}.
        </p>
      )}
    </section>
  );
}

function OrderButtons({
  order,
  onClose,
  onRefund,
  onChanged,
}: OrderDetailProps & { order: Order }) {
  const { id, status } = order;
  const navigate = useNavigate();
  function leaveFor(path: string) {
    onClose();
    void navigate(path);
  }

  const print = useAction(() => reprint(order));
  const pdf = useAction(() => savePdf(order));
  // Moves to the selling screen only if openBill reports that the bill was loaded; otherwise the
  // drawer stays open on this order.
  const resume = useAction(() => openBill({ orderId: id }, 'continue'), {
    onDone: (isLoaded) => isLoaded && leaveFor('/sell'),
  });
  const cancel = useAction(() => voidTicket(order), {
    async onDone(isVoided) {
      // A falsy result means that nothing was voided, so the drawer stays as it is. After a void,
      // the parent's refresh is awaited before closing, so the list behind is up to date when the
      // drawer goes.
      if (!isVoided) return;
      await onChanged();
      onClose();
    },
  });

  // The first two buttons share a row and each later one takes the full width, so Reprint and Save
  // PDF must stay first. An unsettled order that belongs to a table session gets no “Continue
  // billing” button.
  return (
    <div className="grid w-full grid-cols-2 gap-2.5 *:h-11 *:nth-[n+3]:col-span-2">
      <Button icon="print" loading={print.busy} onClick={print.run}>
        Reprint
      </Button>
      <Button icon="download" loading={pdf.busy} onClick={pdf.run}>
        Save PDF
      </Button>
      {isUnsettled(status) && !order.tableSessionId && (
        <Button variant="primary" icon="cart" loading={resume.busy} onClick={resume.run}>
          Continue billing
        </Button>
      )}
      {isStepAllowed('refund', status) && (
        <Button variant="danger" icon="refresh" onClick={() => onRefund(order)}>
          Refund this receipt
        </Button>
      )}
      {status === 'credit' && (
        <Button variant="primary" icon="cash" onClick={() => leaveFor('/pending')}>
          Collect the balance in Pay later
        </Button>
      )}
      {isStepAllowed('void', status) && (
        <Button variant="danger" icon="x" loading={cancel.busy} onClick={cancel.run}>
          Void this ticket
        </Button>
      )}
    </div>
  );
}
