// A serial line (a USB or COM port) to a terminal.
import type { SerialPortInfo } from '@shared/routes/terminal';
import { messageOf } from '@shared/values';
import type { SerialPort } from 'serialport';
import { detach, Transport } from './transport';

/** Loaded on first use: it is a native module, and most tills never need it. */
async function loadSerialPort(): Promise<typeof SerialPort> {
  try {
    return (await import('serialport')).SerialPort;
  } catch (error) {
    throw new Error(
      `USB and serial ports are not available on this installation (${messageOf(error)}). Connect the card machine over the network instead, or reinstall the software.`,
    );
  }
}

export async function listSerialPorts(): Promise<SerialPortInfo[]> {
  try {
    const ports = await (await loadSerialPort()).list();
    return ports.map((port) => ({
      path: port.path,
      manufacturer: port.manufacturer ?? null,
      // Only Windows reports this, so the library's type leaves it out.
      friendlyName: (port as { friendlyName?: string }).friendlyName ?? null,
    }));
  } catch {
    // Linux can't list ports without udevadm.
    return [];
  }
}

const HANG_UP_CHECK_MS = 1000;

/**
 * On Linux a pulled cable can make every read return nothing at once, and the library then reads on
 * for ever instead of closing the port. Asking for the baud rate fails on such a line.
 */
async function closeAfterHangUp(port: SerialPort): Promise<void> {
  const hasRate = async () => {
    const rate = await port.port?.getBaudRate().catch(() => null);
    return Boolean(rate);
  };
  if (process.platform !== 'linux' || !(await hasRate())) return;
  const timer = setInterval(async () => {
    if (!port.isOpen) clearInterval(timer);
    else if (!(await hasRate()) && port.isOpen) port.close();
  }, HANG_UP_CHECK_MS);
  timer.unref();
}

export class SerialTransport extends Transport {
  readonly kind = 'serial';
  readonly target: string;
  private readonly line: { path: string; baudRate: number };
  private port: SerialPort | null = null;

  constructor(path: string, baudRate: number) {
    super();
    this.line = { path, baudRate };
    this.target = `${path} @ ${baudRate}`;
  }

  get isOpen(): boolean {
    return this.port?.isOpen ?? false;
  }

  async open(): Promise<void> {
    const { path } = this.line;
    if (!path) throw new Error('Choose the USB port that the card machine is plugged into.');
    const Port = await loadSerialPort();
    const port = new Port({ ...this.line, autoOpen: false });
    const error = await new Promise<Error | null>((resolve) => port.open(resolve));
    if (error) {
      throw new Error(
        /Access denied|Resource temporarily unavailable/i.test(error.message)
          ? `${path} is already in use by another program. Close any other till or terminal software and try again.`
          : `Could not open ${path}: ${error.message}`,
      );
    }
    port.on('data', (chunk: Buffer) => this.emitData(chunk));
    port.on('error', ({ message }) => this.emitClose(message));
    port.on('close', () => this.emitClose('The serial port was closed.'));
    void closeAfterHangUp(port);
    this.port = port;
  }

  write(data: string | Buffer): Promise<void> {
    const { port, lost } = this;
    if (!port?.isOpen) return Promise.reject(new Error('The serial port is not open.'));
    return new Promise((resolve, reject) => {
      const finish = (error?: Error | null) => {
        lost.removeEventListener('abort', onLost);
        if (error) reject(error);
        else resolve();
      };
      // Once the cable is pulled, `write` and `drain` never call back.
      const onLost = () => finish(lost.reason);
      lost.addEventListener('abort', onLost);
      port.write(data, (error) => (error ? finish(error) : port.drain(finish)));
    });
  }

  async close(): Promise<void> {
    const { port } = this;
    if (!port) return;
    this.port = null;
    detach(port);
    if (port.isOpen) await new Promise((resolve) => port.close(resolve));
  }
}
