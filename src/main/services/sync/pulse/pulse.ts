// The regular check-in with the vendor server, and the exchanges that follow from its response.
import { isRecord, type Json, listOf, textOf } from '@shared/values';
import { getDb } from '../../../database/store';
import { singleFlight } from '../../core/background';
import { failureText } from '../../core/failure';
import { pinBusiness } from '../../core/pin-business';
import { shareVerifiedInvoiceMailbox } from '../../mail/mailbox';
import { vendorCredentials } from '../../vendor/link';
import { followOwnerPhoto } from '../../vendor/owner-photo';
import { LOGO_VERSION, PHOTO_VERSION, readVersion } from '../../vendor/picture-versions';
import { adoptServerLogo } from '../../vendor/shop-logo';
import { postAsTill } from '../requests';
import { isSyncRunning } from '../status';
import { syncBillDesign } from './bill-design';
import { pulseBody } from './body';
import { applyReset } from './resets';
import { markSettingsReported, unreportedSettings } from './shop-settings';

const TIMEOUT_MS = 15_000;
const SWITCHED = 'Business changed during the server pulse.';

export interface PulseResult {
  ok: boolean;
  /** The number of password resets applied. */
  applied: number;
  error?: string;
}

/** Throws unless the server accepts the request. */
export async function report(path: string, body: object): Promise<Json> {
  const { ok, status, json } = await postAsTill(path, body, TIMEOUT_MS);
  if (!ok) throw new Error(textOf(json?.error) || `HTTP ${status}`);
  return json ?? {};
}

const recordOrNull = (value: unknown): Json | null => (isRecord(value) ? value : null);

async function checkIn(serverUrl: string): Promise<number> {
  const business = pinBusiness();
  const settings = unreportedSettings();
  const logoVersion = readVersion(LOGO_VERSION);
  const photoVersion = readVersion(PHOTO_VERSION);
  const reply = await report('/v1/pulse', { ...pulseBody(), settings });
  business.assertOpen(SWITCHED);
  if (settings) markSettingsReported(settings);

  // A picture that was changed here while the pulse travelled is newer than the one reported.
  const hasLogo = () => 'logo' in reply && readVersion(LOGO_VERSION) === logoVersion;
  const hasPhoto = () => 'ownerPhoto' in reply && readVersion(PHOTO_VERSION) === photoVersion;
  const followUps = [
    async () => hasLogo() && adoptServerLogo(recordOrNull(reply.logo), serverUrl),
    syncBillDesign,
    shareVerifiedInvoiceMailbox,
    async () => hasPhoto() && followOwnerPhoto(recordOrNull(reply.ownerPhoto)),
  ];
  for (const followUp of followUps) {
    // Each is repeated by the next pulse, and none depends on another.
    if (isSyncRunning()) await followUp().catch(() => {});
    business.assertOpen(SWITCHED);
  }

  const outcomes = listOf(reply.resets).map(applyReset);
  // Reports the outcomes at once. If that fails, every later pulse carries them too.
  if (outcomes.length > 0) await report('/v1/pulse', pulseBody()).catch(() => {});
  return outcomes.filter(({ ok }) => ok).length;
}

export const pulse = singleFlight(async (): Promise<PulseResult> => {
  const link = vendorCredentials();
  if (!link) return { ok: false, applied: 0 };
  try {
    return { ok: true, applied: await checkIn(link.url) };
  } catch (error) {
    return { ok: false, applied: 0, error: failureText(error) };
  }
}, getDb);
