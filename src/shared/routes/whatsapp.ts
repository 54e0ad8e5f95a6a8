// Routes for sending bills on WhatsApp. The vendor server keeps the phone's link and its queue.
import type { Call } from './call';

export interface WhatsAppContact {
  phone: string | null;
  name: string | null;
  orderNo: string;
  total: number;
}

export interface WhatsAppPhoneStatus {
  linked: boolean;
  online: boolean;
  deviceName: string | null;
  /** The asking device is the linked phone. */
  thisDevice: boolean;
  lastSeen: number | null;
  /** The number of bills waiting for the phone. */
  queued: number;
}

export interface WhatsAppQueueInput {
  orderId: string;
  /** International digits, without the plus sign. */
  phone: string;
  /** The server replaces "{link}" with the invoice's URL. */
  message: string;
}

/** A queued bill as the phone receives it. */
export interface WhatsAppJob {
  id: string;
  orderNo: string;
  phone: string;
  text: string;
  pdfUrl: string;
}

export type WhatsAppJobStatus = 'queued' | 'opened' | 'failed' | 'cancelled';

export interface RecentWhatsAppJob extends Pick<WhatsAppJob, 'id' | 'orderNo' | 'phone'> {
  createdAt: number;
  status: WhatsAppJobStatus;
}

export interface WhatsAppRoutes {
  'orders:whatsappContact': Call<{ id: string }, WhatsAppContact>;
  'orders:invoiceLink': Call<{ id: string }, { url: string }>;
  'whatsapp:status': Call<null, WhatsAppPhoneStatus>;
  /** Makes the asking device the shop's WhatsApp phone. */
  'whatsapp:link': Call<null, WhatsAppPhoneStatus>;
  'whatsapp:unlink': Call<null, WhatsAppPhoneStatus>;
  'whatsapp:queue': Call<WhatsAppQueueInput, object>;
  'whatsapp:recent': Call<null, RecentWhatsAppJob[]>;
  'whatsapp:cancel': Call<{ id: string }, RecentWhatsAppJob[]>;
  /** The jobs waiting for this phone, oldest first. */
  'whatsapp:next': Call<null, { jobs: WhatsAppJob[] }>;
  'whatsapp:mark': Call<{ id: string; status: 'opened' | 'failed'; error?: string }, object>;
  /** Downloads the invoice to a temporary file. */
  'whatsapp:prepare': Call<Pick<WhatsAppJob, 'orderNo' | 'pdfUrl'>, { path: string }>;
}
