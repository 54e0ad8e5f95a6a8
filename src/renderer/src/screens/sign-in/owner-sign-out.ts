// The question before the owner's account is signed out of a till that is in use.
import { confirm } from '../../state';

export const confirmOwnerSignOut = (): Promise<boolean> =>
  confirm({
    title: 'Sign the owner out of this till?',
    message:
      'Nobody can sell here until the owner has signed in again, and that needs the internet.',
    confirmLabel: 'Sign out',
    tone: 'danger',
  });
