// The shop's PayPal credentials, their access token, and authorised requests.
import { createHash } from 'node:crypto';
import type { ResponseOf } from '@shared/routes';
import type { PayPalConfig, PayPalConfigInput } from '@shared/routes/paypal';
import { type Json, messageOf, parseJson, recordOf, recordsOf, trimmed } from '@shared/values';
import { activeShopIdentity } from '../../database/store';
import { audit } from '../core/audit';
import { getSetting, setSettings } from '../core/settings';
import { deleteSecret, getSecret, hasSecret, SECRET_KEYS, setSecret } from '../core/vault';
import { basicAuth, fetchText, GatewayError, optionalText } from './http';

/**
 * Stores the shop's PayPal settings and secrets, trades them for an access token and sends
 * requests with it. Each request reads the configuration afresh, takes a token from the cache or
 * fetches one, and then calls the host of the chosen environment. The cache is shared by the whole
 * module and is emptied when the configuration changes or PayPal answers 401. Callers rely on the
 * kind of error: a `GatewayError` means that the request itself may have arrived, any other that
 * it did not.
 */
const API = { sandbox: 'https://api-m.sandbox.paypal.com', live: 'https://api-m.paypal.com' };
/**
 * A token this close to its end is not reused, so that it doesn't expire on the way.
 */
const TOKEN_MARGIN_MS = 60_000;

/**
 * Kept in memory only, by shop, environment, client id and a digest of the secret.
 */
const tokenCache = new Map<string, { token: string; expiresAt: number }>();

/**
 * Tells whether a secret exists, never what it is. `connected` means that both credentials are
 * stored, not that PayPal has accepted them. Any environment other than `live` counts as sandbox.
 */
export function getConfig(): PayPalConfig {
  const merchantClientId = getSetting('paypalClientId') ?? '';
  const hasMerchantSecret = hasSecret(SECRET_KEYS.paypalClientSecret);
  return {
    environment: getSetting('paypalEnv') === 'live' ? 'live' : 'sandbox',
    merchantClientId,
    hasMerchantSecret,
    currency: getSetting('currency') || 'USD',
    connected: merchantClientId !== '' && hasMerchantSecret,
    merchantEmail: getSetting('paypalMerchantEmail') ?? null,
  };
}

/**
 * Keeps "not sent" apart from "cleared": undefined stays undefined, while blanks become an empty
 * string.
 */
const trimmedIfSent = (value: unknown) => (value === undefined ? undefined : trimmed(value));

/**
 * Text replaces the secret, an empty string deletes it, and undefined leaves it alone.
 */
function updateSecret(key: string, value: string | undefined): void {
  if (value) setSecret(key, value);
  // Deleting throws on a computer without a keyring, even when there is nothing to delete.
  else if (value === '' && hasSecret(key)) deleteSecret(key);
}

function applyConfig(input: PayPalConfigInput): void {
  // Secrets go first: if they are refused, a new client id must not be paired with the old secret.
  updateSecret(SECRET_KEYS.paypalClientSecret, trimmedIfSent(input.clientSecret));
  updateSecret(SECRET_KEYS.paypalWebhookId, trimmedIfSent(input.webhookId));
  setSettings({
    paypalEnv: input.environment || undefined,
    paypalClientId: trimmedIfSent(input.clientId),
    paypalMerchantEmail: trimmedIfSent(input.merchantEmail),
  });
  // A token fetched before the change must not outlive it.
  tokenCache.clear();
}

export function saveConfig(input: PayPalConfigInput, userId: string): PayPalConfig {
  const { environment } = input;
  // `Object.hasOwn` also turns down inherited names such as `toString`, which `in` would accept.
  if (environment && !Object.hasOwn(API, environment)) throw new Error('Choose sandbox or live.');
  applyConfig(input);
  // The log notes whether credentials were sent, not their values.
  audit(userId, 'paypal.config_saved', 'settings', 'paypal', {
    environment,
    clientIdSet: trimmed(input.clientId) !== '',
    secretSet: input.clientSecret !== undefined,
  });
  return getConfig();
}

export function disconnect(userId: string): PayPalConfig {
  // Empty strings clear the fields. The environment is left out and so stays as chosen.
  applyConfig({ clientId: '', merchantEmail: '', clientSecret: '', webhookId: '' });
  audit(userId, 'paypal.disconnected', 'settings', 'paypal');
  return getConfig();
}

async function accessToken({ environment, merchantClientId }: PayPalConfig): Promise<string> {
  const secret = getSecret(SECRET_KEYS.paypalClientSecret);
  if (!merchantClientId || !secret) {
    throw new Error(
      'PayPal is not connected. Add your Client ID and Secret in Settings → Payments.',
    );
  }
  // The digest gives a changed secret its own cache entry without keeping the secret in the key.
  const digest = createHash('sha256').update(secret).digest('hex');
  const key = [activeShopIdentity()?.key ?? 'legacy', environment, merchantClientId, digest].join(
    ':',
  );
  const cached = tokenCache.get(key);
  if (cached && cached.expiresAt - Date.now() > TOKEN_MARGIN_MS) return cached.token;

  const { ok, status, text } = await fetchText('PayPal', `${API[environment]}/v1/oauth2/token`, {
    method: 'POST',
    headers: {
      'Content-Type': 'application/x-www-form-urlencoded',
      Authorization: basicAuth(merchantClientId, secret),
    },
    body: 'grant_type=client_credentials',
  });
  // Handled first because the user can correct this one, so it gets its own advice.
  if (status === 401) {
    throw new Error(
      'PayPal rejected these credentials. Check the Client ID and Secret, and the sandbox/live switch.',
    );
  }
  const reply = recordOf(parseJson(text));
  const token = optionalText(reply.access_token);
  if (!ok || !token) {
    throw new Error(`PayPal authentication failed (HTTP ${status}). ${text.slice(0, 200)}`);
  }
  // `expires_in` is in seconds: 3600 makes the token reusable for 59 minutes. If it is missing,
  // the sum is NaN, the comparison above fails and the token is never reused.
  tokenCache.set(key, { token, expiresAt: Date.now() + Number(reply.expires_in) * 1000 });
  return token;
}

/**
 * Getting a token is the whole test. One that is still cached passes without a request.
 */
export async function testConnection(): Promise<ResponseOf<'paypal:test'>> {
  const config = getConfig();
  const { environment } = config;
  try {
    await accessToken(config);
    const message = `Connected to PayPal ${environment}. Ready to take payments.`;
    return { ok: true, message, environment };
  } catch (error) {
    return { ok: false, message: messageOf(error), environment };
  }
}

interface Post {
  /** PayPal runs a repeated id once, and responds with what has come of it by now. */
  requestId: string;
  body: Json;
  /** Asks for the whole record. Otherwise PayPal may leave out all but its id and status. */
  isFull?: boolean;
}

/** A GET, or with `post` a POST. */
export async function paypalRequest(path: string, post?: Post): Promise<Json> {
  // Read once, so that the token and the host belong to the same environment.
  const config = getConfig();
  // Without a token the request is never sent, so this failure must not be a `GatewayError`.
  const token = await accessToken(config).catch((cause) => {
    // Losing the token's response gives a `GatewayError`, which would make a refund that was never
    // sent look as if it may have been paid.
    throw cause instanceof GatewayError ? new Error(cause.message, { cause }) : cause;
  });
  const { ok, status, text } = await fetchText('PayPal', API[config.environment] + path, {
    method: post ? 'POST' : 'GET',
    headers: {
      Authorization: `Bearer ${token}`,
      'Content-Type': 'application/json',
      ...(post && { 'PayPal-Request-Id': post.requestId }),
      ...(post?.isFull && { Prefer: 'return=representation' }),
    },
    body: post && JSON.stringify(post.body),
  });
  // A revoked token would otherwise be reused for hours.
  if (status === 401) tokenCache.clear();
  // An empty body counts as an empty record, but unreadable text gives null and fails below even
  // with a 2xx status.
  const parsed = text ? parseJson(text) : {};
  const reply = recordOf(parsed);
  if (ok && parsed !== null) return reply;
  const reason =
    optionalText(recordsOf(reply.details)[0]?.description) ?? optionalText(reply.message);
  // The status lets the caller tell a refusal, such as 422, from an unknown outcome, such as 504.
  // Without a readable reason the message is just `PayPal: HTTP 504`.
  throw new GatewayError(`PayPal: ${reason ?? `HTTP ${status}`}`, status);
}
