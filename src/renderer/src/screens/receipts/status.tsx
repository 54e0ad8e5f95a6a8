// How an order's status and mode are shown, in the list and in the drawer.
import type { OrderHead, OrderStatus } from '@shared/routes/orders';
import { Badge, type BadgeTone } from '../../ui';

const STATUS_TONE: Record<OrderStatus, BadgeTone> = {
  paid: 'brand',
  open: 'info',
  tendering: 'warn',
  held: 'warn',
  refunded: 'danger',
  void: 'muted',
  credit: 'warn',
};

const STATUS_LABEL: Partial<Record<OrderStatus, string>> = { credit: 'pay later' };

export const statusLabel = (status: OrderStatus): string => STATUS_LABEL[status] ?? status;

/** A newer till may have stored a status that this one doesn't know. */
export function StatusBadge({ status }: { status: OrderStatus }) {
  return <Badge tone={STATUS_TONE[status] ?? 'muted'}>{statusLabel(status)}</Badge>;
}

export const modeOf = ({ mode }: OrderHead): string => mode.replace('_', ' ');
