// The owner's console for the website API: its id, keys, branch details and usage.
import { api } from '../../../lib/api';
import { copyText } from '../../../lib/clipboard';
import { date, dateTime, num, toTimestamp } from '../../../lib/format';
import { confirm, toast } from '../../../state';
import { Badge, Button, SettingsCard, Stat, Subsection } from '../../../ui';
import { ApiBranches } from './ApiBranches';
import { ApiKeys } from './ApiKeys';
import { ErrorLine, OutsideLink } from './parts';
import { type AccessProps, useApiAccess } from './use-api-access';

/**
 * Shows "Checking…" until there is a status or an error. An account that isn't active gets only a
 * badge with its status, without keys, branches or usage. For an active one, the key area shows
 * one of three things: a secret just created, else the list of keys, else the single-key view when
 * that list is empty. An error appears below whatever else is shown, so a failed action doesn't
 * hide the loaded details.
 */
export function ApiAccessSettings() {
  const { status, error, secret, dismissSecret, busy, run } = useApiAccess();
  // A status that hasn't loaded, or that has no state of its own, counts as active. This shows
  // nothing too early, because the badge and `props` also require `status`.
  const isActive = (status?.status ?? 'active') === 'active';
  // Null unless the status is loaded and active, so this one check guards the whole body and the
  // parts below can rely on `status` being there.
  const props = status && isActive ? { status, busy, run } : null;
  return (
    <SettingsCard
      icon="globe"
      title="API access"
      description="Connect your own website to this POS: show your products and stock, read sales and customers, and receive online orders."
      className="lg:row-span-2"
      aside={
        status &&
        (isActive ? <Badge icon="check">Active</Badge> : <Badge tone="warn">{status.status}</Badge>)
      }
    >
      {!status && !error && <p className="text-sm text-muted">Checking…</p>}
      {props && (
        <>
          {props.status.apiId && <CopyRow label="API ID" value={props.status.apiId} />}
          {secret ? (
            <NewSecret secret={secret} onDismiss={dismissSecret} />
          ) : props.status.keys.length > 0 ? (
            <ApiKeys {...props} />
          ) : (
            <SingleSecret {...props} />
          )}
          <ApiBranches {...props} />
          <Usage {...props} />
        </>
      )}
      <ErrorLine message={error} />
    </SettingsCard>
  );
}

/**
 * `copyText` reports failure by its result, and the user is then told to copy by hand. The value
 * is marked `select-all` for that, so one click selects the whole of it.
 */
function CopyRow({ label, value }: { label: string; value: string }) {
  async function copy() {
    if (await copyText(value)) toast.success(`${label} copied.`);
    else toast.error(`Could not copy the ${label}. Select it and copy it by hand.`);
  }
  return (
    <div>
      <p className="mb-1.5 text-xs font-semibold text-muted">{label}</p>
      <div className="flex items-center gap-2.5">
        <code className="min-w-0 flex-1 rounded-field border border-line bg-raised px-3.5 py-2.5 text-sm wrap-anywhere select-all">
          {value}
        </code>
        <Button icon="copy" aria-label={`Copy ${label}`} onClick={copy}>
          Copy
        </Button>
      </div>
    </div>
  );
}

/**
 * Takes the place of the key views until the user confirms having saved the key, so the button
 * that replaces a key isn't within reach while the new one is still on screen.
 */
function NewSecret({ secret, onDismiss }: { secret: string; onDismiss: () => void }) {
  return (
    <div className="flex flex-col gap-3 rounded-field border border-warn/25 bg-warn-soft p-3.5">
      <CopyRow label="Secret key" value={secret} />
      <p role="status" className="text-sm font-semibold text-warn">
        Save this key now. It is shown only once and cannot be recovered.
      </p>
      <Button icon="check" className="self-end" onClick={onDismiss}>
        I have saved it
      </Button>
    </div>
  );
}

function SingleSecret({ status, busy, run }: AccessProps) {
  const { hasSecret, secretHint, secretCreatedAt } = status;
  async function create() {
    // The first key is created without asking, as there is no working key to lose. The dialog
    // opens only when a key exists, because replacing it cuts off the website at once.
    const mayCreate =
      !hasSecret ||
      (await confirm({
        title: 'Create a new secret key?',
        message:
          'Your current key stops working immediately. Your website will not connect until you give it the new key.',
        confirmLabel: 'Create new key',
        tone: 'danger',
      }));
    // The result isn't used here. The new secret reaches the screen through `useApiAccess`, whose
    // `secret` makes the parent show `NewSecret` instead of this view.
    if (mayCreate) await run(() => api.settings.createApiSecret());
  }
  return (
    <div className="flex flex-wrap items-center justify-between gap-3 text-sm">
      <Subsection title="Secret key" className="gap-0.5!">
        <p className="text-muted">
          {hasSecret
            ? `Ends in ${secretHint} · created ${secretCreatedAt ? date(toTimestamp(secretCreatedAt)) : ''}`
            : 'Create a key to start using the API.'}
        </p>
      </Subsection>
      <Button variant="soft" icon="key" disabled={busy} onClick={create}>
        {hasSecret ? 'Create new secret key' : 'Create secret key'}
      </Button>
    </div>
  );
}

/**
 * The usage and the time of last use may both be missing, as on an account that has made no
 * requests; the text then says "Not used yet". The documentation link is left out when the status
 * has no address for it.
 */
function Usage({ status: { usage, lastUsedAt, docsUrl } }: AccessProps) {
  return (
    <>
      <Stat
        inset
        label="This month's requests"
        value={num(usage?.requests)}
        sub={lastUsedAt ? `Last used ${dateTime(toTimestamp(lastUsedAt))}` : 'Not used yet'}
      />
      <p className="text-xs text-muted">
        Use the key only from your website's server, never in a web page.{' '}
        {docsUrl && <OutsideLink url={docsUrl}>API documentation</OutsideLink>}
      </p>
    </>
  );
}
