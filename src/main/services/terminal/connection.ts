// Holds the one link to the card terminal, and pushes every change of its status to the window.
import type { TerminalConfig, TerminalStatus } from '@shared/routes/terminal';
import { messageOf } from '@shared/values';
import { audit } from '../core/audit';
import { pinBusiness } from '../core/pin-business';
import { push } from '../core/push';
import { getConfig } from './config';
import { driverFor } from './drivers';
import type { Driver } from './drivers/driver';
import { SerialTransport } from './serial';
import { TcpTransport } from './tcp';
import type { Transport } from './transport';

export interface Link {
  transport: Transport;
  driver: Driver;
}

const MAX_SILENCE_MS = 10 * 60_000;

const WRONG_PROTOCOL =
  'The device opened but did not answer the selected terminal protocol. Check its ECR settings.';

const makeTransport = (config: TerminalConfig): Transport =>
  config.transport === 'serial'
    ? new SerialTransport(config.path, Number(config.baudRate))
    : new TcpTransport(config.host, config.port);

const addressOf = ({ driver, transport, host, port, path, baudRate }: TerminalConfig): string =>
  JSON.stringify([driver, transport, host, port, path, baudRate]);

const INITIAL_STATUS: TerminalStatus = {
  state: 'disabled',
  driver: 'simulator',
  transport: 'tcp',
  target: '',
  detail: null,
  lastError: null,
  connectedAt: null,
};

export class Connection {
  status = INITIAL_STATUS;
  link: Link | null = null;

  private address = '';
  private attempt: Promise<void> | null = null;
  /** Incremented by `disconnect`. An attempt from an earlier generation must change nothing. */
  private generation = 0;
  /** A serial port can't be opened again until it has closed. */
  private closing: Promise<unknown> = Promise.resolve();

  setStatus(patch: Partial<TerminalStatus>): void {
    this.status = { ...this.status, ...patch };
    push('terminal:changed', this.status);
  }

  /** Never rejects: a failure shows in the status. Concurrent callers share one attempt. */
  async connect(): Promise<TerminalStatus> {
    const config = getConfig();
    // A restore or a settings patch replaces the configuration without `saveConfig`.
    if ((this.link || this.attempt) && this.address !== addressOf(config)) void this.disconnect();
    if (!config.enabled) {
      const detail = 'Card terminal integration is switched off.';
      this.setStatus({ state: 'disabled', detail, lastError: null });
    } else if (this.attempt) {
      await this.attempt;
    } else if (!this.link?.transport.isOpen) {
      this.address = addressOf(config);
      const attempt = this.open(config);
      this.attempt = attempt;
      await attempt;
      if (this.attempt === attempt) this.attempt = null;
    }
    return this.status;
  }

  /**
   * Connects, and anew after a long silence: a terminal that restarted, as many do at night, has
   * forgotten the connection without a word. Never call this during a sale, whose approval it carries.
   */
  renew(): Promise<TerminalStatus> {
    const transport = this.link?.transport;
    const isDoubtful = transport?.kind === 'tcp' && Date.now() - transport.heardAt > MAX_SILENCE_MS;
    if (isDoubtful) this.dropLink();
    return this.connect();
  }

  private async open(config: TerminalConfig): Promise<void> {
    const { generation } = this;
    const isStale = () => generation !== this.generation;
    const business = pinBusiness();
    const ready = (target: string, detail: string) =>
      this.setStatus({ state: 'ready', target, detail, connectedAt: Date.now(), lastError: null });
    const { driver: id, transport: kind } = config;
    this.setStatus({ state: 'connecting', driver: id, transport: kind, lastError: null });
    if (id === 'simulator') return ready('simulator', 'Simulated terminal — no hardware attached.');

    try {
      const driver = driverFor(id);
      const transport = makeTransport(config);
      transport.onClose((detail) => {
        if (this.link?.transport !== transport) return;
        this.dropLink();
        this.setStatus({ state: 'disconnected', detail, connectedAt: null });
      });
      await this.closing;
      await transport.open();
      if (isStale()) return await transport.close();
      this.link = { transport, driver };
      const detail = await driver.probe(transport).catch(() => {
        throw new Error(WRONG_PROTOCOL);
      });
      if (isStale()) return;
      const { target } = transport;
      ready(target, detail);
      if (business.isOpen()) audit(null, 'terminal.connected', 'terminal', id, { target });
    } catch (error) {
      if (isStale()) return;
      void this.disconnect();
      this.setStatus({ state: 'error', lastError: messageOf(error), detail: null });
    }
  }

  private dropLink(): void {
    if (this.link) this.closing = this.link.transport.close();
    this.link = null;
  }

  /** Closes the link and returns to the status at start-up. */
  reset(): void {
    void this.disconnect();
    this.setStatus(INITIAL_STATUS);
  }

  /** The status changes at once; the promise resolves when the link has closed. */
  async disconnect(): Promise<void> {
    this.generation++;
    this.attempt = null;
    this.dropLink();
    if (this.status.state !== 'disabled') {
      this.setStatus({ state: 'disconnected', connectedAt: null, detail: null });
    }
    await this.closing;
  }
}
