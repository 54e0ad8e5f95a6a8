// Requests for signing in and out, and manager overrides.
import { method, quietMethod } from './methods';

export const auth = {
  branding: quietMethod('auth:branding', 'scope'),
  branches: method('auth:branches'),
  users: method('auth:users', 'branchId'),
  count: method('auth:count'),
  loginPin: method('auth:loginPin', 'pin', 'userId', 'branchId'),
  loginPassword: method('auth:loginPassword', 'email', 'password', 'branchId'),
  logout: method('auth:logout'),
  pinResetRequest: quietMethod('auth:pinResetRequest', 'userId'),
  pinResetVerify: quietMethod('auth:pinResetVerify', 'userId', 'code'),
  pinResetComplete: quietMethod('auth:pinResetComplete', 'userId', 'grant', 'pin'),
  me: method('auth:me'),
  branch: method('auth:branch'),
  override: method('auth:override', 'pin', 'minRole', 'allows'),
};
