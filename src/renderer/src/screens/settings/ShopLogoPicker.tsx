// Sets or removes the shop logo, on the store tab and in the bill designer.
import { api } from '../../lib/api';
import { toast, useAction, useApp } from '../../state';
import { PhotoPicker, type PhotoPickerProps } from '../../ui';

export interface ShopLogoPickerProps
  extends Pick<PhotoPickerProps, 'shape' | 'size' | 'label' | 'hint'> {
  messages: {
    /** The detail of the success toast. */
    shared: string;
    /** The first words of the warning that the logo didn't reach the other tills. */
    localSubject: string;
    failure: string;
  };
}

export function ShopLogoPicker({ messages, ...picker }: ShopLogoPickerProps) {
  const logoPath = useApp((app) => app.settings?.logoPath ?? null);
  const save = useAction(
    async (path: string | null) => {
      const result = await api.settings.shopLogo(path);
      await useApp.getState().refreshSettings();
      return result;
    },
    {
      failure: messages.failure,
      onDone({ shared, error }, path) {
        const verb = path ? 'saved' : 'removed';
        if (shared) toast.success(`Shop logo ${verb}.`, messages.shared);
        else toast.warn(`${messages.localSubject} ${verb} on this till only.`, error);
      },
    },
  );
  return (
    <PhotoPicker
      {...picker}
      prefix="logo"
      value={logoPath}
      disabled={save.busy}
      onChange={save.run}
    />
  );
}
