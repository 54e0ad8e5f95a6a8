// The store tab's card for the shop logo.
import { SettingsCard } from '../../../ui';
import { ShopLogoPicker } from '../ShopLogoPicker';

export function ShopLogoCard() {
  return (
    <SettingsCard
      icon="image"
      title="Shop logo"
      description="Shown on the business and branch screens and printed on receipts. Your Pelluvo admin and your other tills get it too."
    >
      <ShopLogoPicker
        shape="square"
        size={112}
        label="Upload shop logo"
        hint="Square PNG, JPG or WebP. A transparent background works best. Pictures over 200 KB are compressed automatically."
        messages={{
          shared: 'Your business and branch screens, receipts and other tills use it now.',
          localSubject: 'Shop logo',
          failure: 'Could not save the shop logo.',
        }}
      />
    </SettingsCard>
  );
}
