// What appears above every screen: the toasts and the shared dialogs.
import { DialogHost } from './DialogHost';
import { Toasts } from './Toasts';

export function Overlays() {
  return (
    <>
      <Toasts />
      <DialogHost />
    </>
  );
}
