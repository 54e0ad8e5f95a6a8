// The card terminal's configuration, stored as one setting.
import { clamp } from '@shared/numbers';
import { DEFAULT_TERMINAL_HOST, type TerminalConfig } from '@shared/routes/terminal';
import { recordOf } from '@shared/values';
import { audit } from '../core/audit';
import { readStored, writeStored } from '../core/settings';

const KEY = 'cardTerminal';

const DEFAULTS: TerminalConfig = {
  enabled: 0,
  driver: 'simulator',
  transport: 'tcp',
  host: DEFAULT_TERMINAL_HOST,
  port: 9100,
  path: '',
  baudRate: 9600,
  timeoutSec: 120,
  autoPrintOnApproval: 1,
  printMerchantCopy: 0,
  currencyNumeric: '144',
  label: 'Card terminal',
};

const MIN_TIMEOUT_SEC = 15;
/** A timer fires at once when its delay overflows, which would abandon every sale. */
const MAX_TIMEOUT_SEC = 3600;

function overlay(base: TerminalConfig, patch: unknown): TerminalConfig {
  const fields = Object.entries(recordOf(patch)).filter(
    ([key, value]) => Object.hasOwn(DEFAULTS, key) && value !== undefined,
  );
  return { ...base, ...Object.fromEntries(fields) };
}

export const getConfig = (): TerminalConfig => overlay(DEFAULTS, readStored(KEY));

export function storeConfig(patch: Partial<TerminalConfig>, userId: string): TerminalConfig {
  const config = overlay(getConfig(), patch);
  writeStored(KEY, config);
  const { driver, transport, enabled } = config;
  audit(userId, 'terminal.config_saved', 'settings', KEY, { driver, transport, enabled });
  return config;
}

export const saleTimeoutMs = ({ timeoutSec }: TerminalConfig): number =>
  clamp(Number(timeoutSec) || 0, MIN_TIMEOUT_SEC, MAX_TIMEOUT_SEC) * 1000;
