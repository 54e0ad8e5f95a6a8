// What the page sees of the till: the one global object `api`.
import type { PushChannel, Pushes } from '@shared/pushes';

/** One reply to one request. A refusal is a reply, never a rejection. */
export interface BridgeReply {
  ok: boolean;
  data?: unknown;
  error?: string;
  code?: string;
}

export interface WindowApi {
  /** Rejects only when the channel itself fails, for example while the till is closing. */
  invoke(route: string, payload?: unknown): Promise<BridgeReply>;
  setToken(token: string | null): void;
  hasToken(): boolean;
  /** Returns the function that ends exactly this subscription. */
  on<Channel extends PushChannel>(
    channel: Channel,
    callback: (payload: Pushes[Channel]) => void,
  ): () => void;
  readonly platform: string;
  /** The address under which the business's pictures and documents load. */
  readonly mediaBase: string;
}
