// Links the business to the dealer who supplied its tills. The code is checked as it is typed.
import type { DealerDetails } from '@shared/routes/vendor';
import { useState } from 'react';
import { api } from '../../../lib/api';
import { findCountry } from '../../../lib/countries';
import { mediaUrl } from '../../../lib/platform';
import { toast, useAction, useLoad } from '../../../state';
import { Button, Icon, Input, SettingsCard } from '../../../ui';
import { ErrorLine, OutsideLink, RETRY } from './parts';

/**
 * Loads the stored dealer and, if there is none, offers a field whose code is looked up while the
 * user types. A code that passes the lookup shows the dealer's details and enables the link
 * button, so the user sees who it is before linking. Linking writes the returned dealer into the
 * stored result, and that one change turns the card from the form into the linked view.
 */
export function DealerSettings() {
  const stored = useLoad(api.settings.dealer, [], RETRY);
  // A stored record without a code counts as not linked, so the form is shown for it.
  const linked = stored.data?.code ? stored.data : null;
  const [code, setCode] = useState('');
  // Spaces alone do not count as a code. Being linked also makes this false, which turns the
  // lookup off once the form is gone.
  const hasCode = code.trim() !== '' && !linked;
  // Every edit changes `code` and so asks for a new lookup. The 350 ms delay keeps quick typing
  // from sending a request for each character.
  const preview = useLoad(() => api.settings.previewDealer(code), [code], {
    ...RETRY,
    enabled: hasCode,
    debounceMs: 350,
    discardStale: true,
  });
  // Undefined while a lookup is running or after one failed, even if `preview.data` still holds a
  // dealer. The link button, the tick and the 'Valid' line all depend on it.
  const valid = hasCode && !preview.loading && !preview.error ? preview.data : undefined;
  const link = useAction(() => api.settings.linkDealer(code), {
    failure: false,
    // Fills `stored` directly, so `linked` is set on the next render without another request.
    onDone(dealer) {
      stored.setData(dealer);
      toast.success('Dealer linked.');
    },
  });
  // The stored dealer comes first; the looked-up one is shown only until a link exists.
  const shown = linked ?? valid;

  return (
    <SettingsCard
      icon="link"
      title="Dealer code"
      description="Link this POS business to the dealer who supplied it."
    >
      {linked ? (
        <p className="flex items-center gap-2 text-sm">
          <Icon name="check" size={17} className="text-brand-ink" />
          <span>
            <b>Dealer linked</b> · {linked.code}
          </span>
        </p>
      ) : (
        <div>
          <div className="flex items-end gap-2.5">
            <Input
              label="Dealer code"
              placeholder="Paste your dealer code"
              autoComplete="off"
              className="flex-1"
              value={code}
              onChange={({ target }) => {
                setCode(target.value);
                // The link error takes precedence over the lookup's in the error line, so one left
                // from the previous code would hide the result for the new one.
                link.clearError();
              }}
              suffix={
                valid && (
                  <span role="img" aria-label="Valid dealer code" className="text-brand-ink">
                    <Icon name="check" size={17} />
                  </span>
                )
              }
            />
            <Button
              variant="primary"
              className="h-11"
              disabled={!valid || link.busy}
              onClick={() => link.run()}
            >
              {link.busy ? 'Linking…' : 'Link dealer'}
            </Button>
          </div>
          <p role="status" className="mt-1.5 min-h-4 text-xs text-muted">
            {preview.loading ? 'Checking dealer code…' : valid && 'Valid Pelluvo dealer code'}
          </p>
        </div>
      )}
      {shown && <Details key={shown.id} dealer={shown} />}
      <ErrorLine message={link.error ?? (hasCode ? preview.error : stored.error)} />
    </SettingsCard>
  );
}

function Details({ dealer }: { dealer: DealerDetails }) {
  const { name, company_address, country, phone, email, website_url } = dealer;
  // Set when the image fails to load, which then removes it. The card keys this component by
  // dealer id, so another dealer's logo gets a new try.
  const [isLogoBroken, setLogoBroken] = useState(false);
  // The content policy blocks outside addresses, so only a downloaded or inline logo can show.
  const logo = dealer.logo_path?.startsWith('data:') ? dealer.logo_path : mediaUrl(dealer.logoFile);
  return (
    <div className="flex items-start gap-4 border-t border-line pt-4 text-sm wrap-anywhere">
      {logo && !isLogoBroken && (
        <img
          src={logo}
          alt="Dealer company logo"
          onError={() => setLogoBroken(true)}
          className="size-16 shrink-0 rounded-field border border-line bg-paper object-contain p-1"
        />
      )}
      <div className="flex min-w-0 flex-col gap-0.5">
        <b>{dealer.company_name || name}</b>
        <p>Dealer: {name}</p>
        {company_address && <p>{company_address}</p>}
        {country && <p>{findCountry(country)?.name ?? country}</p>}
        {phone && <p>Phone: {phone}</p>}
        {email && <p>Email: {email}</p>}
        {website_url && <OutsideLink url={website_url}>Company website</OutsideLink>}
        <p className="mt-1 text-xs text-muted">Dealer registered with Pelluvo.</p>
      </div>
    </div>
  );
}
