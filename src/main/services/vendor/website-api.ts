// The website's API access and its orders. The vendor server keeps both; nothing is stored here.
import type { ApiAccessStatus, ApiBranchInput, OnlineOrderDetails } from '@shared/routes/website';
import { currentBranch } from '../core/active-branch';
import { deviceId } from '../core/outbox';
import { getSetting } from '../core/settings';
import { serverRequest } from './requests';

const apiAccessRequest = (path: string, body: object = {}) =>
  serverRequest(`/v1/api-access/${path}`, body);

export const apiAccess = (): Promise<ApiAccessStatus> => apiAccessRequest('get');

export const createApiSecret = (): Promise<ApiAccessStatus> => apiAccessRequest('secret');

export const apiKeyChange = (
  action: 'create' | 'update' | 'replace' | 'revoke',
  input: object,
): Promise<ApiAccessStatus> => apiAccessRequest(`keys/${action}`, input);

export const saveApiBranch = (input: ApiBranchInput): Promise<ApiAccessStatus> =>
  apiAccessRequest('branch', input);

/** The server grants an order to one till at a time, and throws for the others. */
export const claimOnlineOrder = (orderId: string) =>
  apiAccessRequest('orders/claim', {
    orderId,
    terminal: deviceId(),
    terminalName: getSetting('terminalName'),
    branchId: currentBranch(),
  });

export const releaseOnlineOrder = (orderId: string) =>
  apiAccessRequest('orders/release', { orderId, terminal: deviceId() });

export const onlineOrderDetails = (orderId: string): Promise<OnlineOrderDetails> =>
  apiAccessRequest('orders/details', { orderId });
