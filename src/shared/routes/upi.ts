// The gateway that confirms UPI payments, and its single-use QR codes.
import type { Call, TestResult } from './call';

export interface UpiGatewayConfig {
  provider: 'razorpay';
  configured: boolean;
  keyId: string;
  mode: 'live' | 'test' | null;
}

export interface UpiGatewayQr {
  id: string;
  amount: number;
  /** A data URI; null when the picture could not be fetched. */
  image: string | null;
  imageUrl: string;
  expiresAt: number;
}

export interface UpiGatewayQrStatus {
  /** "waiting" also while a payment on a closed code is not final. */
  state: 'paid' | 'closed' | 'waiting';
  amountReceived: number;
  paymentId: string | null;
  /** The bank's reference. */
  utr: string | null;
  /** The payer's UPI ID. */
  vpa: string | null;
}

export interface UpiRoutes {
  'upi:gateway': Call<null, UpiGatewayConfig>;
  /** Without a secret the stored one is kept. */
  'upi:saveGateway': Call<{ keyId: string; keySecret?: string }, UpiGatewayConfig>;
  'upi:disconnectGateway': Call<null, UpiGatewayConfig>;
  'upi:testGateway': Call<null, TestResult>;
  'upi:createQr': Call<{ amount: number; reference: string }, UpiGatewayQr>;
  'upi:qrStatus': Call<{ id: string }, UpiGatewayQrStatus>;
  'upi:closeQr': Call<{ id: string }, void>;
  /** The desktop opens the link itself. A host that can't returns it for the window to open. */
  'upi:openQrPage': Call<{ url: string }, { openUrl?: string } | undefined>;
}
