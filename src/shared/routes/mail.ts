// Routes for the shop's mailbox, and for e-mailing invoices and quotations.
import type { MailAccount } from '../mail';
import type { Call } from './call';
import type { EstimateInput } from './print';

export interface Mailbox extends MailAccount {
  /** A preset id. */
  provider: string;
  fromName: string;
  replyTo: string;
  /** The shop gets a blind copy of every customer mail. */
  copyToShop: boolean;
  autoSendInvoices: boolean;
}

export interface MailConfig extends Mailbox {
  hasPassword: boolean;
  /** Everything that is needed to send is there. */
  configured: boolean;
  /** A password can be stored on this computer. */
  encryptionReady: boolean;
  /** When a test mail last succeeded with this account and password. */
  verifiedAt: number | null;
}

export interface MailConfigInput extends Omit<Mailbox, 'autoSendInvoices'> {
  /** Defaults to true. */
  autoSendInvoices?: boolean;
  /** Omit it to keep the stored password of an unchanged account. */
  password?: string;
}

export interface MailStatus {
  configured: boolean;
  email: string | null;
  /** Set when the vendor server delivers for this till; `email` is then the reply address. */
  deliveryFrom?: string;
  /** Why it isn't known whether the vendor server delivers for this till. */
  problem?: string;
}

export interface MailResult {
  ok: true;
  to: string;
}

export interface InvoiceDeliveryStatus {
  pending: number;
  failed: number;
}

export interface QueueRun {
  sent: number;
  failed: number;
}

export interface MailRoutes {
  'mail:config': Call<null, MailConfig>;
  'mail:save': Call<MailConfigInput, MailConfig>;
  'mail:test': Call<null, MailResult>;
  'mail:clear': Call<null, MailConfig>;
  'mail:recipients': Call<{ prefix: string }, string[]>;
  /** `localOnly` ignores delivery through the vendor server. */
  'mail:status': Call<{ localOnly?: boolean } | null, MailStatus>;
  'mail:estimate': Call<{ input: EstimateInput; to: string }, MailResult>;
  'mail:deliveryStatus': Call<null, InvoiceDeliveryStatus>;
  'mail:retryInvoices': Call<null, QueueRun>;
  'orders:emailInvoice': Call<{ orderId: string; to: string }, MailResult>;
}
