// The channels on which the main process sends messages to the window, and their payloads.
import type { SyncStatus } from './routes/sync';
import type { TerminalProgress, TerminalStatus } from './routes/terminal';

export interface Pushes {
  'sync:changed': SyncStatus;
  'terminal:changed': TerminalStatus;
  'terminal:progress': TerminalProgress;
}

export type PushChannel = keyof Pushes;
