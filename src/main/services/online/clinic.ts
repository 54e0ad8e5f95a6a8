// Relays the clinic pages' requests to the vendor server, which keeps patients, visits and beds.
import type { User } from '@shared/routes/staff';
import { isRecord } from '@shared/values';
import { vendorCredentials } from '../vendor/link';
import { relayRequest } from '../vendor/requests';

export function clinicRequest(action: string, payload: unknown, user: User): Promise<unknown> {
  if (!vendorCredentials()) {
    throw new Error('The clinic screens need this till linked to Pelluvo online.');
  }
  const { id, name, role } = user;
  // `user` comes last, so that a payload can't claim to be somebody else.
  const body = { ...(isRecord(payload) && payload), user: { id, name, role } };
  return relayRequest(`/v1/shop/clinic/${action}`, body);
}
