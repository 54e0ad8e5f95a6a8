// The link between the business and the dealer who supplied its tills.
import type { DealerDetails } from '@shared/routes/vendor';
import { trimmed } from '@shared/values';
import { downloadServerImage } from '../vendor/files';
import { serverUrl } from '../vendor/link';
import { requireSuccess, sendAsTill } from '../vendor/requests';

const UNREACHABLE = 'Could not contact the dealer service.';
const MAX_CODE_LENGTH = 64;

async function dealerRequest(action: string, body: object = {}): Promise<DealerDetails> {
  const server = serverUrl();
  const { json } = await requireSuccess(sendAsTill(`/v1/dealer/${action}`, body), {
    notLinked: 'This till is not linked to Pelluvo yet.',
    unreachable: UNREACHABLE,
    refused: UNREACHABLE,
  });
  const dealer = (json ?? {}) as unknown as DealerDetails;
  if (!dealer.logo_path) return dealer;
  // The dealer is shown without a logo that can't be downloaded.
  return downloadServerImage(server, dealer.logo_path, 'dealer').then(
    (logoFile) => ({ ...dealer, logoFile }),
    () => dealer,
  );
}

const codeBody = (code: unknown) => ({ code: trimmed(code).slice(0, MAX_CODE_LENGTH) });

export async function linkedDealer(): Promise<DealerDetails | null> {
  const dealer = await dealerRequest('get');
  return dealer.id ? dealer : null;
}

export const previewDealer = (code: unknown) => dealerRequest('preview', codeBody(code));

export const linkDealer = (code: unknown) => dealerRequest('link', codeBody(code));
