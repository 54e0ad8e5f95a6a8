// A TCP connection to a terminal's ECR port.
import { Socket } from 'node:net';
import { messageOf } from '@shared/values';
import { detach, Transport } from './transport';

const CONNECT_TIMEOUT_MS = 8000;

export class TcpTransport extends Transport {
  readonly kind = 'tcp';
  readonly target: string;
  private readonly address: { host: string; port: number };
  private socket: Socket | null = null;

  constructor(host: string, port: number) {
    super();
    this.address = { host, port };
    this.target = `${host}:${port}`;
  }

  get isOpen(): boolean {
    return this.socket !== null && !this.socket.destroyed;
  }

  async open(): Promise<void> {
    const socket = new Socket();
    try {
      await this.connect(socket);
    } catch (error) {
      socket.destroy();
      throw error;
    } finally {
      detach(socket);
    }
    socket.setTimeout(0).setNoDelay(true);
    socket.on('data', (chunk: Buffer) => this.emitData(chunk));
    socket.on('error', ({ message }) => this.emitClose(message));
    socket.on('close', () => this.emitClose('The terminal closed the connection.'));
    this.socket = socket;
  }

  private connect(socket: Socket): Promise<void> {
    const { target } = this;
    return new Promise((resolve, reject) => {
      const fail = (error: unknown) => {
        const message =
          (error as NodeJS.ErrnoException).code === 'ECONNREFUSED'
            ? `${target} refused the connection. Check the terminal is switched on and its ECR port is enabled.`
            : `Could not reach ${target}: ${messageOf(error)}`;
        reject(new Error(message));
      };
      socket.on('error', fail);
      socket.setTimeout(CONNECT_TIMEOUT_MS, () =>
        reject(new Error(`The terminal at ${target} did not answer within 8s.`)),
      );
      try {
        socket.connect(this.address, resolve);
      } catch (error) {
        // An invalid port throws instead of emitting an error.
        fail(error);
      }
    });
  }

  write(data: string | Buffer): Promise<void> {
    return new Promise((resolve, reject) => {
      if (!this.isOpen) throw new Error('The terminal connection is not open.');
      this.socket?.write(data, (error) => (error ? reject(error) : resolve()));
    });
  }

  async close(): Promise<void> {
    const { socket } = this;
    if (!socket) return;
    this.socket = null;
    detach(socket);
    socket.end().destroy();
  }
}
