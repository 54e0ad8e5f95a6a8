// The top bar: the shop, the sync status, the clock and the account button.

import { profileFor } from '@shared/business';
import { useState } from 'react';
import { useNavigate } from 'react-router';
import { roleName } from '../../lib/format';
import { mediaUrl } from '../../lib/platform';
import { useApp } from '../../state/store';
import { Avatar, cx, Icon, type IconName } from '../../ui';
import { AccountMenu } from './AccountMenu';
import { useBranchLabel } from './branch-label';
import { Clock } from './Clock';
import { SyncPill } from './SyncPill';
import { ThemeToggle } from './ThemeToggle';

export function Header() {
  const branch = useBranchLabel();
  const terminalName = useApp((app) => app.settings?.terminalName);
  return (
    <header className="flex h-16 shrink-0 items-center gap-3 border-b border-line bg-surface px-4 low:h-14 narrow:h-15">
      <Brand />
      <Chip icon="pin" text={branch} className="max-lg:hidden" />
      <Chip icon="monitor" text={terminalName} className="max-xl:hidden" />
      <div className="min-w-0 flex-1" />
      <ThemeToggle />
      <SyncPill />
      <Clock />
      <Account />
    </header>
  );
}

function Brand() {
  const navigate = useNavigate();
  const storeName = useApp((app) => app.settings?.storeName) || 'Pelluvo';
  const businessType = useApp((app) => app.settings?.businessType);
  const logo = mediaUrl(useApp((app) => app.settings?.logoPath));
  // Holds the URL that failed rather than a flag, so a new logo is still tried.
  const [failed, setFailed] = useState<string | null>(null);
  const { icon, role } = profileFor(businessType);
  return (
    <button
      type="button"
      aria-label={`${storeName}, ${role}`}
      onClick={() => navigate('/sell')}
      className="control press flex min-w-0 items-center gap-3 rounded-field text-left"
    >
      {logo && logo !== failed ? (
        <span className="grid size-10 shrink-0 place-items-center overflow-hidden rounded-field border border-line bg-paper p-1">
          <img
            src={logo}
            alt=""
            draggable={false}
            onError={() => setFailed(logo)}
            className="max-h-full max-w-full object-contain"
          />
        </span>
      ) : (
        <span className="grid size-10 shrink-0 place-items-center rounded-field bg-brand text-on-brand">
          <Icon name={icon} size={20} />
        </span>
      )}
      <span className="min-w-0 max-md:hidden narrow:block">
        <span className="block truncate text-base leading-tight font-bold text-ink">
          {storeName}
        </span>{' '}
        <span className="block truncate text-xs text-muted">{role}</span>
      </span>
    </button>
  );
}

function Chip({ icon, text, className }: { icon: IconName; text?: string; className: string }) {
  if (!text) return null;
  return (
    <span
      className={cx(
        'flex h-9 max-w-48 shrink-0 items-center gap-2 rounded-full border border-line bg-raised px-3.5 text-xs font-semibold text-muted',
        className,
      )}
    >
      <Icon name={icon} size={15} />
      <span className="truncate">{text}</span>
    </span>
  );
}

function Account() {
  const user = useApp((app) => app.user);
  const [menuOpen, setMenuOpen] = useState(false);
  if (!user) return null;
  return (
    <>
      <button
        type="button"
        aria-label={`Account of ${user.name}, ${roleName(user.role)}`}
        aria-haspopup="dialog"
        onClick={() => setMenuOpen(true)}
        className="control press reach flex h-11 shrink-0 items-center gap-2 rounded-full border border-line bg-raised pr-3 pl-1.5 narrow:pr-1.5"
      >
        <Avatar name={user.name} src={user.photo} size={32} />
        <span className="max-w-36 text-left leading-tight max-md:hidden narrow:hidden">
          <span className="block truncate text-xs font-bold text-ink">{user.name}</span>{' '}
          <span className="block truncate text-2xs text-muted">{roleName(user.role)}</span>
        </span>
        <Icon name="chevronDown" size={15} className="text-muted narrow:hidden" />
      </button>
      <AccountMenu open={menuOpen} onClose={() => setMenuOpen(false)} />
    </>
  );
}
