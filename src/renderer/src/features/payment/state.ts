// What the payment modal holds while it is open.
import type { Order } from '@shared/routes/orders';
import type { Charge } from './bill';
import type { Method } from './methods';
import type { PayLaterForm } from './pay-later';
import type { Ticket } from './recorder/ticket';

export type PaymentStage =
  | 'choose'
  | 'cash'
  /** Also for a gift card and a member tab. */
  | 'card'
  | 'upi'
  | 'paypal'
  | 'credit'
  /** The up-front part of a pay-later bill, by card. */
  | 'creditCard'
  /** The modal was opened on a ticket whose last payment has not ended yet. */
  | 'unsettled'
  | 'done';

export interface Outcome {
  order: Order;
  change: number;
  balanceDue: number;
  onCredit: boolean;
}

export interface PaymentState extends Charge {
  stage: PaymentStage;
  /** The method last chosen. It stays for the next sale. */
  picked: Method['id'];
  /** The ticket's order id, which is reserved if it has no order yet. */
  orderId: string | undefined;
  /** The main process has confirmed the bill. No payment is accepted before that. */
  billReady: boolean;
  /** Why the bill could not be opened. */
  billError: string | null;
  /** The bill can't be opened because another screen has settled it. */
  isSettled: boolean;
  /** The cash received, as typed. */
  received: string;
  /** The up-front part of a pay-later bill, as typed. */
  paidNow: string;
  /** The pay-later form, kept while its up-front part is taken. */
  form: PayLaterForm | null;
  /** What the card, UPI or PayPal stage is charging. */
  ticket: Ticket | null;
  busy: boolean;
  /** Cash was tendered before the bill has loaded. The modal stays open, or nobody would record it. */
  isTendered: boolean;
  outcome: Outcome | null;
}

export const INITIAL_STATE = {
  stage: 'choose',
  orderId: undefined,
  billReady: false,
  billError: null,
  isSettled: false,
  gratuity: 0,
  received: '',
  paidNow: '',
  form: null,
  ticket: null,
  busy: false,
  isTendered: false,
  outcome: null,
} as const;
