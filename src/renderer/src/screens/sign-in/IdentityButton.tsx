// Shows the selected user and reopens the staff picker.
import { Avatar, Icon } from '../../ui';
import { Divider } from './form-parts';
import type { StaffSignIn } from './staff-sign-in';

/**
 * Reads the user and the user list from the sign-in state and switches the mode to the picker on a
 * click, leaving the form that contains it to be replaced by its parent.
 */
export function IdentityButton({
  signIn: { user, users, busy, switchMode },
}: {
  signIn: StaffSignIn;
}) {
  // With one user or none there is nobody to switch to, so the button is disabled and loses its
  // chevron, yet it still shows the name.
  const canChange = users.length > 1;
  return (
    <div className="flex flex-col gap-3 low:gap-2">
      <button
        type="button"
        disabled={!canChange || busy}
        onClick={() => switchMode('picker')}
        className="control press flex w-full items-center gap-3 rounded-card border border-line bg-raised p-2.5 text-left enabled:hover:border-brand disabled:opacity-100"
      >
        <Avatar name={user?.name ?? '?'} src={user?.photo} size={40} />
        <span className="min-w-0 flex-1 truncate font-semibold">
          {user ? `Continue as ${user.name}` : 'Choose your account'}
        </span>
        {canChange && <Icon name="chevronDown" size={16} className="mr-1 text-muted" />}
      </button>
      <Divider>OR</Divider>
    </div>
  );
}
