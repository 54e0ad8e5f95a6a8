// The one way from the window to a handler: every request passes the same checks, in the same order.
import { hasRole, type Role } from '@shared/roles';
import type { ApiReply, PayloadOf, RefusalCode, ResponseOf, RouteName } from '@shared/routes';
import type { User } from '@shared/routes/staff';
import { isRecord } from '@shared/values';
import type { TillWindow } from './platform/window';
import { listBranches } from './services/accounts/branches';
import { resolveSession, sessionBranch } from './services/accounts/sessions';
import { inBranch } from './services/core/active-branch';
import { failureText } from './services/core/failure';

export interface RequestContext {
  user: User | null;
  token: string | null;
  /** The window that sent the request; dialogs open over it. */
  window: TillWindow | null;
}

type Handler = (payload: never, context: RequestContext) => unknown;

interface RouteEntry {
  handler: Handler;
  /** null: served before anybody has signed in. */
  minRole: Role | null;
}

export const routes = new Map<string, RouteEntry>();

/** Without one of these a route is for everybody who has signed in. */
export const OPEN = { minRole: null } as const;
export const MANAGER = { minRole: 'manager' } as const;
export const ADMIN = { minRole: 'admin' } as const;
export const OWNER = { minRole: 'owner' } as const;

export function route<Name extends RouteName>(
  name: Name,
  handler: (
    payload: PayloadOf<Name>,
    context: RequestContext,
  ) => ResponseOf<Name> | Promise<ResponseOf<Name>>,
  { minRole = 'cashier' }: { minRole?: Role | null } = {},
): void {
  if (routes.has(name)) throw new Error(`The route "${name}" is registered twice.`);
  routes.set(name, { handler, minRole });
}

/** The signed-in user. Throws without one, which can happen on an `OPEN` route. */
export function requireUser({ user }: RequestContext): User {
  if (!user) throw new Error('Your session has ended. Please sign in again.');
  return user;
}

export const uid = (context: RequestContext): string => requireUser(context).id;

let updateInstalling = false;

export function setUpdateInstalling(installing: boolean): void {
  updateInstalling = installing;
}

const refuse = (error: string, code: RefusalCode): ApiReply => ({ ok: false, error, code });

const NO_PAYMENTS: readonly string[] = ['chef', 'waitress', 'room_service', 'doctor', 'nurse'];
const PAYMENT_ROUTES: readonly string[] = ['orders:tender', 'orders:credit', 'orders:putOnCredit'];
const PAYMENT_GROUPS: readonly string[] = ['terminal', 'upi', 'paypal'];
const CHEF_MAY: readonly string[] = ['orders:get', 'orders:list', 'tables:list', 'tables:summary'];

function blockFor(role: string, name: string): string | null {
  const group = name.slice(0, name.indexOf(':'));
  const takesPayment =
    PAYMENT_ROUTES.includes(name) || (PAYMENT_GROUPS.includes(group) && name !== 'terminal:status');
  if (takesPayment && NO_PAYMENTS.includes(role)) {
    return 'Ask the cashier or manager to process payments.';
  }
  if (role === 'chef' && (group === 'orders' || group === 'tables') && !CHEF_MAY.includes(name)) {
    return 'Kitchen staff cannot change customer orders or tables.';
  }
  return null;
}

/** An owner may look at another branch; everybody else works in the branch they signed in to. */
function branchOf(user: User | null, payload: unknown, token: string | null): string {
  if (user?.role === 'owner' && isRecord(payload)) {
    const { stockBranch: asked } = payload;
    if (typeof asked === 'string' && listBranches().some(({ id }) => id === asked)) return asked;
  }
  return sessionBranch(token);
}

function errorText(error: unknown): string {
  const text = failureText(error);
  if (!text) return 'Something went wrong.';
  return text.length > 300 ? `${text.slice(0, 280).trimEnd()}…` : text;
}

/** Serves one request. It always answers; no error escapes to the channel. */
export async function dispatch(
  name: string,
  payload: unknown,
  token: string | null,
  window: TillWindow | null = null,
): Promise<ApiReply> {
  const entry = routes.get(name);
  if (!entry) return { ok: false, error: `Unknown request "${name}".` };
  if (updateInstalling && name !== 'sys:updateStatus') {
    return refuse('Pelluvo is restarting to install an update. Please wait.', 'UPDATE_INSTALLING');
  }
  try {
    const user = resolveSession(token);
    const context: RequestContext = { user, token, window };
    return await inBranch(branchOf(user, payload, token), async () => {
      if (entry.minRole !== null) {
        if (!user) return refuse('Please sign in to continue.', 'NO_SESSION');
        if (!hasRole(user.role, entry.minRole)) {
          return refuse(
            `This action needs ${entry.minRole} permission. Ask a manager to authorise it.`,
            'FORBIDDEN',
          );
        }
      }
      const block = user && blockFor(user.role, name);
      if (block) return refuse(block, 'FORBIDDEN');
      return { ok: true, data: await entry.handler(payload as never, context) };
    });
  } catch (error) {
    return { ok: false, error: errorText(error) };
  }
}

let channelOpen = false;

export function registerIpc(): void {
  channelOpen = true;
}

export function unregisterIpc(): void {
  channelOpen = false;
}

/** The channel's end in the main process. Once the till is closing, a request fails here and changes nothing. */
export async function serveWindow(
  name: string,
  payload: unknown,
  token: string | null,
  window: TillWindow,
): Promise<ApiReply> {
  if (!channelOpen) throw new Error('Pelluvo is closing.');
  return dispatch(name, payload, token, window);
}
