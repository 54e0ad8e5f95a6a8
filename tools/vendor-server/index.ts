// A local stand-in for the vendor server, for development and tests. It listens on loopback only.
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { AUTH_TABLES } from './auth';
import { openDb, type VendorDb } from './db';
import { errorReply, type Reply, readRequest, send, type VendorRequest } from './http';
import { createRouter } from './router';
import { SERVICES } from './services';

export interface VendorServer {
  url: string;
  db: VendorDb;
  /** For tests: sees each request first. Return a reply to replace the server's, or a promise to delay it. */
  intercept: ((request: VendorRequest) => Reply | undefined | Promise<Reply | undefined>) | null;
  stop(): Promise<void>;
}

/** Port 0 picks a free port. Without `dataFile` the data is kept in memory. */
export async function startVendorServer({
  port = 0,
  dataFile,
}: {
  port?: number;
  dataFile?: string;
} = {}): Promise<VendorServer> {
  const handle = createRouter(SERVICES.flatMap(({ routes }) => routes));
  const db = openDb(dataFile, [AUTH_TABLES, ...SERVICES.map(({ tables = '' }) => tables)]);
  const http = createServer(async (incoming, response) => {
    try {
      const request = await readRequest(incoming, server.url);
      const intercepted = await server.intercept?.(request);
      // A test may stop the server while it holds a request back.
      if (!http.listening) return;
      for (const service of SERVICES) service.catchUp?.(db);
      send(response, intercepted ?? (await handle(request, db)));
    } catch (error) {
      send(response, errorReply(error, incoming.headers));
    }
  });
  // The till closes idle connections. Closing one here could cut off a request just sent on it.
  http.keepAliveTimeout = 0;
  try {
    await once(http.listen(port, '127.0.0.1'), 'listening');
  } catch (error) {
    db.close();
    throw error;
  }
  const server: VendorServer = {
    url: `http://127.0.0.1:${(http.address() as AddressInfo).port}`,
    db,
    intercept: null,
    async stop() {
      if (!http.listening) return;
      const closed = once(http.close(), 'close');
      http.closeAllConnections();
      await closed;
      db.close();
    },
  };
  return server;
}
