// What a service is made of, and how a request reaches its handler.
import { authenticateOwner, authenticateShop, type Owner, type Shop } from './auth';
import type { VendorDb } from './db';
import { HTML, HttpError, type Reply, type VendorRequest } from './http';
import { type Page, renderPage } from './page';

export interface Context extends VendorRequest {
  db: VendorDb;
  /** The decoded values of the path's `:name` segments, in order. */
  params: string[];
}
export type OwnerContext = Context & { owner: Owner };
export type ShopContext = OwnerContext & { shop: Shop };

/** For example "GET /v1/owner/shops/:id/bootstrap". */
type Endpoint = `${'GET' | 'POST'} /${string}`;

/**
 * Returns a JSON value, `page(…)` or `file(…)`, or throws an `HttpError`.
 * A synchronous handler runs as one transaction; an async one calls `db.transaction` itself.
 */
type Handler<C> = (context: C) => unknown;

export interface Route {
  endpoint: Endpoint;
  handler: Handler<Context>;
}

export interface Service {
  /** `CREATE TABLE IF NOT EXISTS …` statements, run at every start. */
  tables?: string;
  routes: Route[];
  /** Runs before every request, for what has fallen due since the last one. */
  catchUp?(db: VendorDb): void;
}

/** Needs no credential. */
export const publicRoute = (endpoint: Endpoint, handler: Handler<Context>): Route => ({
  endpoint,
  handler,
});

/** Needs the owner's bearer token. */
export const ownerRoute = (endpoint: Endpoint, handler: Handler<OwnerContext>): Route =>
  publicRoute(endpoint, (context) =>
    handler({ ...context, owner: authenticateOwner(context.db, context.headers) }),
  );

/** Needs a till's `X-Shop-Key`. */
export const shopRoute = (endpoint: Endpoint, handler: Handler<ShopContext>): Route =>
  publicRoute(endpoint, (context) =>
    handler({ ...context, ...authenticateShop(context.db, context.headers) }),
  );

class RawBody {
  constructor(readonly reply: Reply) {}
}

export const file = (type: string, body: string | Buffer): RawBody => new RawBody({ type, body });
export const page = (content: Page): RawBody => file(HTML, renderPage(content));

function decodeParam(param: string): string {
  try {
    return decodeURIComponent(param);
  } catch {
    throw new HttpError(400, 'The address is not valid.');
  }
}

export function createRouter(
  routes: Route[],
): (request: VendorRequest, db: VendorDb) => Promise<Reply> {
  const table = new Map<string, { pattern: RegExp; handler: Handler<Context> }>();
  for (const { endpoint, handler } of routes) {
    const source = endpoint.replaceAll('.', '\\.').replace(/:\w+/g, '([^/]+)');
    if (table.has(source)) throw new Error(`Two services serve ${endpoint}.`);
    table.set(source, { pattern: new RegExp(`^${source}$`), handler });
  }
  return async (request, db) => {
    for (const { pattern, handler } of table.values()) {
      const params = pattern.exec(`${request.method} ${request.path}`)?.slice(1).map(decodeParam);
      if (!params) continue;
      let returned: unknown;
      db.transaction(() => {
        returned = handler({ ...request, db, params });
      });
      const result = await returned;
      return result instanceof RawBody ? result.reply : { body: JSON.stringify(result) };
    }
    throw new HttpError(404, 'The practice server does not know this request.');
  };
}
