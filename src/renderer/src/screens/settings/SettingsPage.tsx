// The settings page: a row of tabs, and the chosen tab's screen below it.
import { matchPath, Navigate, useLocation } from 'react-router';
import { cx, Icon, Page, PageLink } from '../../ui';
import { type SettingsTab, TABS } from './tabs';

/**
 * An address falls into one of three cases. One that matches no tab is redirected to the store
 * tab. One whose tab isn't available here shows the page with an empty body and isn't redirected.
 * Any other shows its tab's view.
 */
export function SettingsPage() {
  const { pathname } = useLocation();
  const tabs = TABS.filter(({ isAvailable }) => isAvailable?.() ?? true);
  // Searches all of `TABS`, not just the available ones; otherwise an unavailable tab would look
  // like an unknown address and be redirected.
  const current = TABS.find(({ to }) => matchPath(to, pathname));
  return (
    <Page
      eyebrow="Configuration"
      title="Settings"
      subtitle="Everything about how this terminal behaves."
      toolbar={<TabBar tabs={tabs} current={current} />}
      bodyKey={pathname}
    >
      {current ? (
        tabs.includes(current) && <current.view />
      ) : (
        <Navigate to="/settings/store" replace />
      )}
    </Page>
  );
}

/**
 * `current` may be a tab that isn't in `tabs`, and then none is highlighted. The comparison is by
 * identity, which works because both come from the same `TABS` objects.
 */
function TabBar({ tabs, current }: { tabs: readonly SettingsTab[]; current?: SettingsTab }) {
  return (
    <nav
      aria-label="Settings"
      className="flex w-full flex-wrap gap-0.5 rounded-card border border-line bg-surface p-1 shadow-card"
    >
      {tabs.map((tab) => (
        <PageLink
          key={tab.to}
          to={tab.to}
          preload={tab.view.preload}
          aria-current={tab === current ? 'page' : undefined}
          className={cx(
            'control press flex h-11 grow items-center justify-center gap-x-1.5 gap-y-0.5 rounded-field px-2 text-sm font-semibold max-[1400px]:flex-col max-[1400px]:text-xs',
            tab === current
              ? 'bg-brand text-on-brand'
              : 'text-muted hover:bg-raised hover:text-ink',
          )}
        >
          <Icon name={tab.icon} size={14} />
          {tab.label}
        </PageLink>
      ))}
    </nav>
  );
}
