// A proxy in front of the vendor server that loses, delays and repeats what passes through it.
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { buffer } from 'node:stream/consumers';
import { setTimeout as wait } from 'node:timers/promises';

export type Fault = 'lose request' | 'lose response' | 'delay' | 'repeat' | 'none';

export interface FlakyNetwork {
  url: string;
  /** The server's address. Change it after restarting the server. */
  target: string;
  /** Chooses what happens to each request. */
  nextFault: () => Fault;
  stop(): void;
}

const DELAY_MS = 150;

export async function startFlakyNetwork(target: string): Promise<FlakyNetwork> {
  const proxy = createServer(async (incoming, outgoing) => {
    const fault = network.nextFault();
    try {
      const body = await buffer(incoming);
      const { method, url, headers } = incoming;
      const forward = () =>
        fetch(network.target + url, {
          method,
          headers: {
            authorization: headers.authorization ?? '',
            'x-shop-key': String(headers['x-shop-key']),
          },
          body: method === 'GET' ? undefined : body,
        });
      if (fault === 'lose request') throw new Error(fault);
      if (fault === 'repeat') await (await forward()).text();
      const response = await forward();
      const text = await response.text();
      if (fault === 'lose response') throw new Error(fault);
      if (fault === 'delay') await wait(DELAY_MS);
      outgoing.writeHead(response.status).end(text);
    } catch {
      // To the till, a lost message and a server that is down look the same.
      outgoing.destroy();
    }
  });
  await once(proxy.listen(0, '127.0.0.1'), 'listening');
  const network: FlakyNetwork = {
    url: `http://127.0.0.1:${(proxy.address() as AddressInfo).port}`,
    target,
    nextFault: () => 'none',
    stop: () => proxy.close().closeAllConnections(),
  };
  return network;
}
