// The bottom bar of small windows: the most used pages, with the rest behind "More".
import { useState } from 'react';
import { cx, Icon, Modal, PageLink } from '../../ui';
import { preloadPage } from '../page-table';
import { NavBadge, ON_ICON } from './badges';
import { useNavigation } from './Rail';

const PINNED_PATHS = ['/sell', '/floor', '/orders', '/dashboard'];

const ROW =
  'control press group flex items-center gap-1 rounded-card font-semibold aria-[current=page]:bg-brand aria-[current=page]:text-on-brand';

export function FootNav() {
  const { rows, active } = useNavigation();
  const [listOpen, setListOpen] = useState(false);
  const pinned = rows.filter(({ to }) => PINNED_PATHS.includes(to)).slice(0, 4);
  const cell = cx(ROW, 'min-w-0 flex-1 flex-col justify-center py-2 text-2xs text-muted');

  return (
    <nav
      aria-label="Pages"
      className="hidden shrink-0 gap-1 border-t border-line bg-surface px-2 pt-1.5 pb-[calc(0.375rem+env(safe-area-inset-bottom))] foot-nav:flex"
    >
      {pinned.map(({ to, label, icon, badge }) => (
        <PageLink
          key={to}
          to={to}
          preload={() => preloadPage(to)}
          aria-current={to === active ? 'page' : undefined}
          className={cell}
        >
          <span className="relative">
            <Icon name={icon} size={21} />
            {badge && <NavBadge name={badge} className={ON_ICON} />}
          </span>
          {label}
        </PageLink>
      ))}
      <button type="button" className={cell} onClick={() => setListOpen(true)}>
        <Icon name="menu" size={21} />
        More
      </button>
      <Modal open={listOpen} onClose={() => setListOpen(false)} size="sm" title="Navigation">
        <div className="grid grid-cols-2 gap-2">
          {rows.map(({ to, label, icon, badge }) => (
            <PageLink
              key={to}
              to={to}
              preload={() => preloadPage(to)}
              aria-current={to === active ? 'page' : undefined}
              onClick={() => setListOpen(false)}
              className={cx(
                ROW,
                'min-h-13 gap-3 border border-line bg-raised px-3.5 text-left text-ink',
              )}
            >
              <Icon name={icon} size={19} />
              {label}
              {badge && <NavBadge name={badge} className="ml-auto" />}
            </PageLink>
          ))}
        </div>
      </Modal>
    </nav>
  );
}
