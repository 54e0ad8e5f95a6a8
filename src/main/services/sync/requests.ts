// The sync services' requests to the vendor server.
import { NO_CONTACT, sendAsTill, type VendorResponse } from '../vendor/requests';

export const NOT_LINKED = 'This till is not linked to an online shop.';

let respondedAt = 0;

/** When the server last responded to one of these requests, by `performance.now`. */
export const lastResponseAt = (): number => respondedAt;

/** Returns the response whatever its status. Throws a readable message when there is none. */
export async function postAsTill(
  path: string,
  body: object,
  timeoutMs: number,
): Promise<VendorResponse> {
  const response = await sendAsTill(path, body, timeoutMs).catch((cause: unknown) => {
    throw new Error(NO_CONTACT, { cause });
  });
  if (!response) throw new Error(NOT_LINKED);
  respondedAt = performance.now();
  return response;
}
