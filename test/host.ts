// Test fixture: lets the real window pose as the host that `localStorage.host` names, from its next load.
import type { openChannel } from '../src/main/platform/channel';

type Channel = { openChannel: typeof openChannel };

/** Wraps the channel module. The bridge is frozen, so the script that installs it is changed. */
export const withStoredHost = (channel: Channel): Channel => ({
  openChannel(session, options) {
    const send: typeof session.send = (method, params) => {
      const source = (params as { source?: string } | undefined)?.source;
      const posing = source?.replace(/"platform":("\w+")/, 'platform: localStorage.host ?? $1');
      return session.send(method, source ? { source: posing } : params);
    };
    return channel.openChannel({ ...session, send }, options);
  },
});
