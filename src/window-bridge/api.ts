// The global `api` object, through which the page talks to the main process.
import type { PushChannel, Pushes } from '@shared/pushes';

/** A refused request resolves with `ok: false`; it doesn't reject. */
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
  /** Returns a function that removes this subscription. */
  on<Channel extends PushChannel>(
    channel: Channel,
    callback: (payload: Pushes[Channel]) => void,
  ): () => void;
  readonly platform: string;
  /** The base URL of the business's pictures and documents. */
  readonly mediaBase: string;
}
