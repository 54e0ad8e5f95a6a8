// Routes for sign-in, staff, branches, settings and the audit log.

import type { StaffInput } from '@shared/routes/staff';
import { textOf } from '@shared/values';
import { transaction } from '../../database/sql';
import { ADMIN, MANAGER, OPEN, OWNER, requireUser, route, uid } from '../../dispatcher';
import { runReadJob } from '../../reader';
import { PRIMARY } from '../core/active-branch';
import { audit, sentFields } from '../core/audit';
import { inBackground } from '../core/background';
import { getSettings, setSettings } from '../core/settings';
import { encryptionAvailable } from '../core/vault';
import { sendPinRecoveryCode } from '../mail/send';
import { pushOwnerPhoto } from '../vendor/owner-photo';
import { notifyVendor } from '../vendor/requests';
import { readAgeGroups } from './age-groups';
import { approve } from './approvals';
import {
  branchDeleteCheck,
  branchUsers,
  createBranch,
  deleteBranch,
  listBranches,
  renameBranch,
} from './branches';
import { authorizeOverride } from './override';
import { completePinReset, requestPinReset, verifyPinReset } from './pin-reset';
import { logout, revokeBranchSessions, sessionBranch, userCount } from './sessions';
import { loginWithPassword, loginWithPin } from './sign-in';
import { createUser, deactivateUser, deleteUser, listUsers, updateUser } from './staff';
import { assertCanGiveRole, assertCanManage, createUserAuthorised } from './staff-rights';

/** Asks the vendor server, in the background, to e-mail a new user who has an address. */
function sendWelcomeMail({ email, name, role }: StaffInput): void {
  if (email) inBackground(notifyVendor('staff.created', { to: email, name, role }));
}

route('auth:branches', () => listBranches(), OPEN);
route('auth:users', (payload) => branchUsers(listUsers(), payload?.branchId), OPEN);
route('auth:loginPin', ({ pin, userId, branchId }) => loginWithPin(pin, userId, branchId), OPEN);
route(
  'auth:loginPassword',
  ({ email, password, branchId }) => loginWithPassword(email, password, branchId),
  OPEN,
);
route('auth:pinResetRequest', ({ userId }) => requestPinReset(userId, sendPinRecoveryCode), OPEN);
route('auth:pinResetVerify', ({ userId, code }) => verifyPinReset(userId, code), OPEN);
route(
  'auth:pinResetComplete',
  ({ userId, grant, pin }) => completePinReset(userId, grant, pin),
  OPEN,
);
route('auth:count', () => userCount(), OPEN);
route('auth:me', (_payload, { user }) => user, OPEN);
route(
  'auth:branch',
  (_payload, { token }) => {
    const branches = listBranches();
    return branches.find(({ id }) => id === sessionBranch(token)) ?? branches[0];
  },
  OPEN,
);
route(
  'auth:logout',
  (_payload, { token }) => {
    if (token) logout(token);
  },
  OPEN,
);
route('auth:override', ({ pin, minRole, allows }, { token }) => {
  const result = authorizeOverride(pin, minRole ?? 'manager');
  if (result.ok && token && allows !== null) approve(token, result.user, { ...allows });
  return result;
});

route('branches:list', () => listBranches(), OWNER);
route('branches:create', ({ name }, context) => createBranch(name, uid(context)), OWNER);
route('branches:rename', ({ id, name }, context) => renameBranch(id, name, uid(context)), OWNER);
route(
  'branches:deleteCheck',
  ({ id }, { token }) => branchDeleteCheck(id, sessionBranch(token)),
  OWNER,
);
route(
  'branches:delete',
  ({ id }, context) => {
    deleteBranch(id, sessionBranch(context.token), uid(context));
    revokeBranchSessions(id);
  },
  OWNER,
);

route(
  'staff:list',
  (payload) => {
    const ageGroups = readAgeGroups();
    return listUsers(payload?.includeInactive).map((user) => ({
      ...user,
      ageGroup: ageGroups[user.id],
    }));
  },
  MANAGER,
);
route(
  'staff:create',
  (input, context) => {
    const actor = requireUser(context);
    assertCanGiveRole(actor, input.role);
    const user = createUser(input, actor.id);
    sendWelcomeMail(input);
    return user;
  },
  MANAGER,
);
route(
  'staff:update',
  ({ id, patch }, context) => {
    const actor = requireUser(context);
    assertCanManage(actor, id);
    assertCanGiveRole(actor, patch.role);
    return updateUser(id, patch, actor.id);
  },
  MANAGER,
);
route(
  'staff:deactivate',
  ({ id }, context) => {
    const actor = requireUser(context);
    assertCanManage(actor, id);
    deactivateUser(id, actor.id);
  },
  ADMIN,
);
route('staff:footprint', ({ id }) => runReadJob('accountFootprint', id), ADMIN);
route(
  'staff:delete',
  ({ id }, context) => {
    const actor = requireUser(context);
    assertCanManage(actor, id);
    return deleteUser(id, actor.id);
  },
  ADMIN,
);
route(
  'staff:createWithPin',
  (input) => {
    const result = createUserAuthorised(input);
    if (result.ok) sendWelcomeMail(input);
    return result;
  },
  OPEN,
);
route('me:photo', ({ photo }, context) => {
  const user = updateUser(uid(context), { photo }, uid(context));
  if (user.role === 'owner') inBackground(pushOwnerPhoto(user.photo));
  return user;
});

route('settings:get', () => getSettings(), OPEN);
route(
  'settings:set',
  (patch, context) => {
    const userId = uid(context);
    const settings = transaction(() => {
      if (!textOf(patch.branchName).trim()) return setSettings(patch);
      const { name } = renameBranch(PRIMARY, patch.branchName as string, userId);
      return setSettings({ ...patch, branchName: name });
    });
    audit(userId, 'settings.updated', 'settings', null, { keys: sentFields(patch) });
    return settings;
  },
  MANAGER,
);
route('settings:theme', (payload, context) => {
  const theme = payload?.theme === 'dark' ? 'dark' : 'light';
  const settings = setSettings({ theme });
  audit(uid(context), 'settings.theme', 'settings', null, { theme });
  return settings;
});
route('settings:secureAvailable', () => encryptionAvailable(), OPEN);

route('reports:audit', (query) => runReadJob('auditTrail', query ?? {}), MANAGER);
