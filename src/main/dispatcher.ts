// The route table and the dispatcher. Every request passes the same checks in the same order.
import { canTakePayment, hasRole, type Role } from '@shared/roles';
import type { ApiReply, PayloadOf, RefusalCode, ResponseOf, RouteName } from '@shared/routes';
import type { ApprovedAction } from '@shared/routes/auth';
import type { User } from '@shared/routes/staff';
import { isRecord } from '@shared/values';
import type { TillWindow } from './platform/window';
import { takeApproval } from './services/accounts/approvals';
import { listBranches } from './services/accounts/branches';
import { resolveSession, sessionBranch } from './services/accounts/sessions';
import { inBranch } from './services/core/active-branch';
import { failureText } from './services/core/failure';

export interface RequestContext {
  user: User | null;
  token: string | null;
  /** Who approved this request with a PIN, if anybody did. */
  approver: User | null;
  /** The window that sent the request, used as the parent of any dialog. */
  window: TillWindow | null;
}

type Handler = (payload: never, context: RequestContext) => unknown;

interface RouteEntry {
  handler: Handler;
  /** null: the route needs no session. */
  minRole: Role | null;
  /** What only a manager may do, or approve for somebody else. Null if the request needs neither. */
  approvable?: (payload: never) => ApprovedAction | null;
}

export const routes = new Map<string, RouteEntry>();

/** Options for `route`. Without one, any signed-in user may call the route. */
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
  {
    minRole = 'cashier',
    approvable,
  }: {
    minRole?: Role | null;
    approvable?: (payload: PayloadOf<Name>) => ApprovedAction | null;
  } = {},
): void {
  if (routes.has(name)) throw new Error(`The route "${name}" is registered twice.`);
  routes.set(name, { handler, minRole, approvable });
}

/** The signed-in user. Throws without one, which can happen on an `OPEN` route. */
export function requireUser({ user }: RequestContext): User {
  if (!user) throw new Error('Your session has ended. Please sign in again.');
  return user;
}

export const uid = (context: RequestContext): string => requireUser(context).id;

let updateInstalling = false;

export const isUpdateInstalling = (): boolean => updateInstalling;

export function setUpdateInstalling(installing: boolean): void {
  updateInstalling = installing;
}

const refuse = (error: string, code: RefusalCode): ApiReply => ({ ok: false, error, code });

const PAYMENT_ROUTES: readonly string[] = [
  'attempts:list',
  'orders:tender',
  'orders:credit',
  'orders:putOnCredit',
];
const PAYMENT_GROUPS: readonly string[] = ['terminal', 'upi', 'paypal'];
const CHEF_READ_ROUTES: readonly string[] = [
  'orders:get',
  'orders:list',
  'tables:list',
  'tables:summary',
];
/** These seat a room and change its bill, like the routes of `tables` and `orders`. */
const STAY_CHANGE_ROUTES: readonly string[] = ['stay:checkIn', 'stay:update'];

function roleBlockMessage(role: string, name: string): string | null {
  const group = name.slice(0, name.indexOf(':'));
  const takesPayment =
    PAYMENT_ROUTES.includes(name) || (PAYMENT_GROUPS.includes(group) && name !== 'terminal:status');
  if (takesPayment && !canTakePayment(role)) {
    return 'Ask the cashier or manager to process payments.';
  }
  if (
    role === 'chef' &&
    (group === 'orders' || group === 'tables' || STAY_CHANGE_ROUTES.includes(name)) &&
    !CHEF_READ_ROUTES.includes(name)
  ) {
    return 'Kitchen staff cannot change customer orders or tables.';
  }
  return null;
}

/** An owner may name any branch; everyone else works in the branch they signed in to. */
function branchOf(user: User | null, payload: unknown, token: string | null): string {
  if (user?.role === 'owner' && isRecord(payload)) {
    const { stockBranch } = payload;
    if (typeof stockBranch === 'string' && listBranches().some(({ id }) => id === stockBranch))
      return stockBranch;
  }
  return sessionBranch(token);
}

function errorText(error: unknown): string {
  const text = failureText(error);
  return text.length > 300 ? `${text.slice(0, 280).trimEnd()}…` : text;
}

/** Handles one request. Never rejects: every error becomes a reply. */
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
    const sent = (payload ?? {}) as never;
    let approver: User | null = null;
    if (entry.minRole !== null) {
      if (!user) return refuse('Please sign in to continue.', 'NO_SESSION');
      const action = entry.approvable?.(sent) ?? null;
      const minRole = action ? 'manager' : entry.minRole;
      if (token && action) approver = takeApproval(token, action);
      if (!hasRole(user.role, minRole) && !hasRole(approver?.role, minRole)) {
        return refuse(
          `This action needs ${minRole} permission. Ask a manager to authorise it.`,
          'FORBIDDEN',
        );
      }
    }
    const block = user && roleBlockMessage(user.role, name);
    if (block) return refuse(block, 'FORBIDDEN');
    const handle = () => entry.handler(sent, { user, token, approver, window });
    return { ok: true, data: await inBranch(branchOf(user, payload, token), handle) };
  } catch (error) {
    return { ok: false, error: errorText(error) };
  }
}

let isChannelOpen = false;

export function registerIpc(): void {
  isChannelOpen = true;
}

export function unregisterIpc(): void {
  isChannelOpen = false;
}

/** Handles a request from the window. Rejects, without running it, once the till is quitting. */
export async function serveWindow(
  name: string,
  payload: unknown,
  token: string | null,
  window: TillWindow,
): Promise<ApiReply> {
  if (!isChannelOpen) throw new Error('Pelluvo is closing.');
  return dispatch(name, payload, token, window);
}
