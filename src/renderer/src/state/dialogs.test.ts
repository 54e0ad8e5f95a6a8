import { expect, it } from 'vitest';
import { confirm, requestOverride, useDialogs } from './dialogs';

it('cancels an open dialog when another opens, and ignores a late answer to the first', async () => {
  const first = confirm({ title: 'Void this bill?', message: '' });
  const firstDialog = useDialogs.getState().confirm;
  const second = confirm({ title: 'Delete the table?', message: '' });
  expect(await first).toBe(false);

  firstDialog?.answer(true);
  expect(useDialogs.getState().confirm?.title).toBe('Delete the table?');
  useDialogs.getState().confirm?.answer(true);
  expect(await second).toBe(true);
  expect(useDialogs.getState().confirm).toBeNull();

  const approval = requestOverride('a refund');
  void requestOverride('a discount', 'owner');
  expect(await approval).toBeNull();
  expect(useDialogs.getState().override).toMatchObject({ action: 'a discount', minRole: 'owner' });
});
