// The card terminal's live status.
import type { TerminalStatus } from '@shared/routes/terminal';
import { api } from '../../../lib/api';
import { useLoad, usePush } from '../../../state';

export function useTerminalStatus(): TerminalStatus | undefined {
  const status = useLoad(() => api.terminal.status(), []);
  usePush('terminal:changed', status.setData);
  return status.data;
}

export const isLive = (status: TerminalStatus | undefined): boolean =>
  status?.state === 'ready' || status?.state === 'busy';
