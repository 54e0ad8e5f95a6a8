// The store tab. Its fields are saved together; switches, the mode and the logo apply at once.
import { hasRole } from '@shared/roles';
import { api } from '../../../lib/api';
import { findCurrency } from '../../../lib/currencies';
import { toast, toastFailure, useAction, useApp, useDraft } from '../../../state';
import { Badge, Button, CardGrid, cx } from '../../../ui';
import { ApiAccessSettings } from '../account/ApiAccessSettings';
import { DealerSettings } from '../account/DealerSettings';
import { HardwareOrders } from '../account/HardwareOrders';
import { BusinessModeCard } from './BusinessModeCard';
import { IdentityCard, MoneyCard, TerminalCard } from './form-cards';
import { ShopLogoCard } from './ShopLogoCard';
import { type StoreForm, toStoreForm, toStorePatch } from './store-form';

/** The card terminal charges in a new currency at once, so it learns of it only after the save. */
async function saveStore(form: StoreForm): Promise<void> {
  const { settings, patchSettings } = useApp.getState();
  await patchSettings(toStorePatch(form));
  const currency = findCurrency(form.currency);
  if (!currency || currency.code === settings?.currency) return;
  api.terminal.saveConfig({ currencyNumeric: currency.numeric }).catch(toastFailure);
}

export function StoreSettings() {
  const isAdmin = useApp((app) => hasRole(app.user?.role, 'admin'));
  const isOwner = useApp((app) => app.user?.role === 'owner');
  const form = useDraft(toStoreForm(useApp((app) => app.settings)));
  const save = useAction(saveStore, {
    failure: 'Could not save.',
    onDone(_, sent) {
      form.markSaved(sent);
      toast.success('Settings saved.');
    },
  });

  return (
    <>
      {isOwner && (
        <CardGrid className="lg:grid-rows-[auto_1fr]">
          <DealerSettings />
          <ApiAccessSettings />
          <HardwareOrders />
        </CardGrid>
      )}
      <CardGrid className="grid-flow-dense">
        <BusinessModeCard />
        {isAdmin && <ShopLogoCard />}
        <IdentityCard form={form} />
        <MoneyCard form={form} />
        <TerminalCard form={form} wide={isAdmin} />
      </CardGrid>
      {/* Stays in view while there is something to save, because leaving the tab discards it. */}
      <div
        data-avoid-toasts
        className={cx(
          'flex items-center gap-4 self-end rounded-full',
          form.isDirty && 'sticky bottom-0 z-10 bg-surface shadow-pop ring-1 ring-line',
        )}
      >
        {form.isDirty && (
          <Badge tone="warn" className="ml-5 narrow:hidden">
            Unsaved changes
          </Badge>
        )}
        <Button
          variant="primary"
          size="lg"
          icon="check"
          loading={save.busy}
          onClick={() => save.run(form.values)}
        >
          Save all settings
        </Button>
      </div>
    </>
  );
}
