// The card terminal's status and the progress of a card sale.

export interface TerminalStatus {
  state: 'disabled' | 'disconnected' | 'connecting' | 'ready' | 'busy' | 'error';
  driver: string;
  transport: string;
  /** The address or serial port, or "simulator". */
  target: string;
  /** The device's response to a probe, or why the connection ended. */
  detail: string | null;
  lastError: string | null;
  connectedAt: number | null;
}

export interface TerminalProgress {
  phase: 'sending' | 'present_card' | 'authorising' | 'approved' | 'declined' | 'timeout';
  message: string;
  at: number;
}
