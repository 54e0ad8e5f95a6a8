// What a terminal driver does, and the parts that the drivers share.
import type { SaleResult, TerminalProgress } from '@shared/routes/terminal';
import { digitsOf, textOrNull } from '@shared/values';
import type { Transport } from '../transport';

export interface SaleRequest {
  amount: number;
  currencyNumeric: string;
  reference: string;
  timeoutMs: number;
  /** The latest approvals on this terminal. */
  approvals: readonly SaleResult[];
  /** Whether the terminal has been asked to cancel this sale. */
  isCancelled: () => boolean;
}

export type Report = (phase: TerminalProgress['phase'], message: string) => void;

/** One wire protocol. */
export interface Driver {
  /** Returns a line about the device. Rejects if it doesn't speak the protocol. */
  probe(transport: Transport): Promise<string>;
  /** Rejects on a timeout or a link failure; a decline is a result. */
  sale(transport: Transport, request: SaleRequest, report: Report): Promise<SaleResult>;
  /** Doesn't wait for a response: that ends the running sale. */
  cancel(transport: Transport): Promise<void>;
}

export const PROBE_TIMEOUT_MS = 4000;
export const TIMEOUT = 'TIMEOUT';
export const PRESENT_CARD = 'Ask the customer to tap, insert or swipe';
export const CANCELLED_AT_TERMINAL = 'Cancelled at the terminal.';

export const sendingText = (amount: number): string =>
  `Sending ${amount.toFixed(2)} to the terminal…`;

/** Always × 100, also for a currency without decimals: terminals are set up to expect that. */
export const toMinor = (amount: number): number => Math.round(amount * 100);
export const fromMinor = (minor: number): number => Math.round(minor) / 100;

/** Some terminals send the whole card number, of which only the last four digits may be kept. */
export function maskPan(value: unknown): string | null {
  const text = textOrNull(value);
  const digits = digitsOf(text ?? '');
  return digits.length > 4 ? `**** ${digits.slice(-4)}` : text;
}

/**
 * Some terminals send an approval twice, and the copy must not pay a later sale. Both ids have to
 * match, because some terminals send the same code or reference with every sale.
 */
export const isRepeated = (
  { approved, authCode, terminalRef }: SaleResult,
  { approvals }: SaleRequest,
): boolean =>
  approved &&
  authCode !== null &&
  terminalRef !== null &&
  approvals.some((past) => past.authCode === authCode && past.terminalRef === terminalRef);

export function notApproved(
  phase: Exclude<SaleResult['phase'], 'approved'>,
  message: string,
  raw: string | null = null,
): SaleResult {
  const card = { authCode: null, cardScheme: null, maskedPan: null, terminalRef: null };
  return { approved: false, phase, amount: 0, tip: 0, message, ...card, raw };
}

/**
 * Writes the request and calls `read` with all bytes received so far, after every chunk, until it
 * returns a value. The timeout is one deadline for the whole exchange, and `read` may set a new one.
 */
export function awaitReply<Reply>(
  transport: Transport,
  request: string | Buffer,
  read: (received: Buffer, endWithin: (ms: number) => void) => Reply | undefined,
  timeoutMs: number,
): Promise<Reply> {
  return new Promise((resolve, reject) => {
    let received = Buffer.alloc(0);
    let isSettled = false;
    let timer: NodeJS.Timeout;

    function endWithin(ms: number): void {
      clearTimeout(timer);
      timer = setTimeout(() => fail(new Error(TIMEOUT)), ms).unref();
    }
    function settle(): void {
      // A write can fail late, when the next exchange already owns the data callback.
      if (isSettled) return;
      isSettled = true;
      clearTimeout(timer);
      transport.onData(() => {});
      transport.lost.removeEventListener('abort', onLost);
    }
    function fail(error: unknown): void {
      settle();
      reject(error);
    }
    const onLost = () => fail(transport.lost.reason);
    endWithin(timeoutMs);

    transport.lost.addEventListener('abort', onLost);
    transport.onData((chunk) => {
      received = Buffer.concat([received, chunk]);
      try {
        const reply = read(received, endWithin);
        if (reply === undefined) return;
        settle();
        resolve(reply);
      } catch (error) {
        fail(error);
      }
    });
    transport.write(request).catch(fail);
  });
}
