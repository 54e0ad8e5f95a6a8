// The link to a card terminal, as the drivers see it, whether it is a socket or a serial line.

export abstract class Transport {
  abstract readonly kind: 'tcp' | 'serial';
  /** Names the far end, for the status line. */
  abstract readonly target: string;
  abstract readonly isOpen: boolean;

  abstract open(): Promise<void>;
  abstract write(data: string | Buffer): Promise<void>;
  /** Never rejects, and never calls the close callback. */
  abstract close(): Promise<void>;

  /** When the far end last sent anything, or was connected to. */
  heardAt = Date.now();

  private readonly lostController = new AbortController();
  private dataCallback: (chunk: Buffer) => void = () => {};
  private closeCallback: (reason: string) => void = () => {};

  /** Aborted with the reason when the link ends by itself. */
  readonly lost: AbortSignal = this.lostController.signal;

  /** Replaces the previous callback. */
  onData(callback: (chunk: Buffer) => void): void {
    this.dataCallback = callback;
  }

  /** Replaces the previous callback. */
  onClose(callback: (reason: string) => void): void {
    this.closeCallback = callback;
  }

  protected emitData(chunk: Buffer): void {
    this.heardAt = Date.now();
    this.dataCallback(chunk);
  }

  protected emitClose(reason: string): void {
    this.closeCallback(reason);
    this.lostController.abort(new Error(reason));
  }
}

/** An `error` event without a listener ends the process, and a closed handle can still emit one. */
export function detach(handle: NodeJS.EventEmitter): void {
  for (const event of ['data', 'close', 'error', 'timeout']) handle.removeAllListeners(event);
  handle.on('error', () => {});
}
