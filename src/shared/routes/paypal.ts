// The shop's PayPal account, and payments and refunds through it.
import type { Call, TestResult } from './call';

export type PayPalEnvironment = 'sandbox' | 'live';

export interface PayPalConfig {
  environment: PayPalEnvironment;
  merchantClientId: string;
  hasMerchantSecret: boolean;
  currency: string;
  connected: boolean;
  merchantEmail: string | null;
}

/** An absent field stays as it is; an empty one is cleared. */
export interface PayPalConfigInput {
  environment?: PayPalEnvironment;
  clientId?: string;
  merchantEmail?: string;
  clientSecret?: string;
  webhookId?: string;
}

export interface PayPalOrderInput {
  orderId: string;
  orderNo: string;
  amount: number;
  currency?: string;
  description?: string;
  /** Tells a guest's share from another share of the same amount. */
  share?: string;
}

/** PayPal's failures come back as `ok: false` with `error`, not as a failed request. */
interface PayPalResult {
  ok: boolean;
  error?: string;
}

interface OrderResult extends PayPalResult {
  providerOrderId?: string;
  status?: string;
}

export interface PayPalOrderResult extends OrderResult {
  /** The link on which the customer approves the payment. */
  approveUrl?: string;
}

export interface PayPalCaptureResult extends OrderResult {
  payerEmail?: string;
  captureId?: string;
  capturedAmount?: number;
  /** Set on a failure that is not PayPal's refusal: the money may still be taken, or has been. */
  isOpen?: boolean;
}

export interface PayPalOrderStatus extends OrderResult {
  payerEmail?: string;
  /** Absent until the money was asked for. */
  capture?: PayPalCaptureResult;
}

export interface PayPalRefundInput {
  captureId: string;
  amount: number;
  /** The currency that the money was captured in. */
  currency: string;
  note: string;
}

export interface PayPalRefundResult extends PayPalResult {
  refundId?: string;
  /**
   * Set on a failure that is not PayPal's refusal of the refund. "unknown": the money may have been
   * returned. "unsent": PayPal didn't process this request, which says nothing about earlier ones.
   */
  outcome?: 'unknown' | 'unsent';
}

export interface PayPalRoutes {
  'paypal:config': Call<null, PayPalConfig>;
  'paypal:saveConfig': Call<PayPalConfigInput, PayPalConfig>;
  'paypal:disconnect': Call<null, PayPalConfig>;
  'paypal:test': Call<null, TestResult & { environment: PayPalEnvironment }>;
  'paypal:createOrder': Call<PayPalOrderInput, PayPalOrderResult>;
  'paypal:getOrder': Call<{ providerOrderId: string }, PayPalOrderStatus>;
  'paypal:capture': Call<{ providerOrderId: string }, PayPalCaptureResult>;
  'paypal:refund': Call<PayPalRefundInput, PayPalRefundResult>;
}
