// Takes bills from the relay's queue, one at a time, and opens each in WhatsApp.
import type { WhatsAppJob, WhatsAppPhoneStatus } from '@shared/routes/whatsapp';
import { createStore } from 'zustand';
import { shareOnThisPhone, whatsappUrl } from '../../features/sharing';
import { api, quiet } from '../../lib/api';
import { describeFailure } from '../../state';

const POLL_MS = 5000;
const RETURN_DELAY_MS = 1500;
const MAX_RESULTS = 30;

export interface SenderResult extends Pick<WhatsAppJob, 'id' | 'orderNo' | 'phone'> {
  at: number;
  ok: boolean;
  /** How it was sent, or the error. */
  note: string;
}

export interface SenderState {
  status: WhatsAppPhoneStatus | null;
  isPaused: boolean;
  /** The job being opened. */
  job: WhatsAppJob | null;
  waiting: number;
  results: SenderResult[];
  problem: string | null;
  notice: string | null;
}

/**
 * Jobs that were opened in WhatsApp but that the server may still list, because their mark failed.
 * Outlives the page, so that reopening it doesn't send them again.
 */
const unmarkedIds = new Set<string>();

const isVisible = (): boolean => document.visibilityState === 'visible';

export function createSender() {
  const store = createStore<SenderState>(() => ({
    status: null,
    isPaused: false,
    job: null,
    waiting: 0,
    results: [],
    problem: null,
    notice: null,
  }));
  const { getState: get, setState: set } = store;
  let isStarted = false;
  let isRunning = false;
  /** WhatsApp is in front, or about to be. */
  let isAway = false;

  const canSend = () => isStarted && !isAway && !get().isPaused && isVisible();

  /** Returns how the bill was sent. Throws when WhatsApp could not be opened at all. */
  async function openInWhatsApp({ orderNo, pdfUrl, phone, text }: WhatsAppJob): Promise<string> {
    try {
      const { path } = await api.whatsapp.prepare({ orderNo, pdfUrl });
      isAway = true;
      shareOnThisPhone(path, phone, text);
      return 'PDF attached';
    } catch (error) {
      isAway = true;
      await quiet('sys:openExternal', { url: whatsappUrl(phone, text) });
      set({
        notice: `The PDF for bill ${orderNo} could not be attached (${describeFailure(error)}), so the message went with the invoice link.`,
      });
      return 'Link only';
    }
  }

  async function markOpened(id: string): Promise<void> {
    unmarkedIds.add(id);
    try {
      await api.whatsapp.mark(id, 'opened');
      unmarkedIds.delete(id);
    } catch (error) {
      set({ problem: describeFailure(error) });
    }
  }

  async function send(job: WhatsAppJob): Promise<void> {
    set({ job });
    const finish = (ok: boolean, note: string) => {
      // A job whose "failed" mark was lost comes back; its new result replaces the old one.
      const earlier = get().results.filter(({ id }) => id !== job.id);
      const results = [{ ...job, at: Date.now(), ok, note }, ...earlier].slice(0, MAX_RESULTS);
      set({ job: null, results });
    };
    try {
      const note = await openInWhatsApp(job);
      await markOpened(job.id);
      finish(true, note);
    } catch (error) {
      isAway = false;
      const note = describeFailure(error);
      finish(false, note);
      await api.whatsapp.mark(job.id, 'failed', note);
    }
  }

  async function takeNextJob(): Promise<void> {
    const status = await api.whatsapp.status();
    set({ status });
    if (!status.thisDevice) return;
    const { jobs } = await api.whatsapp.next();
    const unsent = jobs.filter(({ id }) => !unmarkedIds.has(id));
    set({ waiting: unsent.length, problem: null });
    for (const { id } of jobs) if (unmarkedIds.has(id)) await markOpened(id);
    // The page may have been paused or left during the requests.
    if (unsent[0] && canSend()) await send(unsent[0]);
  }

  async function tick(): Promise<void> {
    if (isRunning || !canSend()) return;
    isRunning = true;
    await takeNextJob().catch((error) => set({ problem: describeFailure(error) }));
    isRunning = false;
  }

  /** Returns the function that stops it. */
  function start(): () => void {
    let returnTimer: ReturnType<typeof setTimeout> | undefined;
    const onVisibilityChange = () => {
      clearTimeout(returnTimer);
      if (!isAway || !isVisible()) return;
      returnTimer = setTimeout(() => {
        isAway = false;
        void tick();
      }, RETURN_DELAY_MS);
    };
    document.addEventListener('visibilitychange', onVisibilityChange);
    const pollTimer = setInterval(tick, POLL_MS);
    isStarted = true;
    void tick();
    return () => {
      isStarted = false;
      clearInterval(pollTimer);
      clearTimeout(returnTimer);
      document.removeEventListener('visibilitychange', onVisibilityChange);
    };
  }

  function setSending(isOn: boolean): void {
    set({ isPaused: !isOn });
    void tick();
  }

  return { store, start, setSending };
}
