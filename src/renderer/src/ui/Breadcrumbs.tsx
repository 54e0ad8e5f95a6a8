// The breadcrumb trail of the current page, with a Back button.
import { useLocation, useNavigate } from 'react-router';
import { Button } from './Button';
import { cx } from './cx';
import { useUiHost } from './host';
import { Icon } from './Icon';
import { PageLink } from './PageLink';

/**
 * The start of each trail. `crumbsOf` leaves it out and `Breadcrumbs` puts it in front. It is also
 * where Back leads when a page has neither history nor a parent crumb.
 */
const HOME = { path: '/sell', label: 'Register' };

/**
 * Keyed by the whole path rather than the last segment, so equal segments under different parents
 * can have different labels. A path without an entry falls back to `titleCase`.
 */
const LABELS: Readonly<Record<string, string>> = {
  [HOME.path]: HOME.label,
  '/orders': 'Receipts',
  '/pending': 'Pay later',
  '/dashboard': 'Dashboard',
  '/inventory': 'Stock',
  '/inventory/import': 'Import',
  '/vision': 'Vision',
  '/reports': 'Reports',
  '/kitchen': 'Kitchen & service',
  '/branches': 'Branch',
  '/staff': 'Staff',
  '/settings': 'Settings',
  '/settings/store': 'Store',
  '/settings/payments': 'Payments',
  '/settings/email': 'Email',
  '/settings/sync': 'Cloud sync',
  '/settings/hardware': 'Hardware',
  '/settings/bill': 'Bill design',
  '/settings/terminal': 'Card machine',
  '/settings/data': 'Data',
};

/**
 * Raises only the first letter of the segment: "gift-cards" becomes "Gift cards".
 */
const titleCase = (segment: string) =>
  segment.charAt(0).toUpperCase() + segment.slice(1).replaceAll('-', ' ');

/** Returns a path's crumbs, without the home crumb. `spaces` labels "/floor", e.g. "Tables". */
export function crumbsOf(path: string, spaces: string): { path: string; label: string }[] {
  // Dropping empty parts ignores leading, trailing and doubled slashes, so "/" gives no crumbs.
  const segments = path.split('/').filter(Boolean);
  return segments.map((segment, i) => {
    // Each crumb links to the path up to its own segment: "/inventory/import" gives "/inventory"
    // (Stock), then "/inventory/import" (Import).
    const to = `/${segments.slice(0, i + 1).join('/')}`;
    return { path: to, label: to === '/floor' ? spaces : (LABELS[to] ?? titleCase(segment)) };
  });
}

export function Breadcrumbs({ className }: { className?: string }) {
  const { pathname } = useLocation();
  const navigate = useNavigate();
  const { spaces } = useUiHost();
  // This return has to stay below the hooks, because React needs them to run in the same order on
  // every render.
  if (pathname === HOME.path) return null;

  const crumbs = crumbsOf(pathname, spaces);
  const back = () => {
    // The router numbers its history entries; at 0 there is no page to go back to.
    const { idx = 0 } = (window.history.state ?? {}) as { idx?: number };
    // Without history, Back goes up one level: `at(-2)` is the parent of the current page, and a
    // trail of a single crumb has none, so it leads home.
    if (idx > 0) navigate(-1);
    else navigate(crumbs.at(-2)?.path ?? HOME.path);
  };

  // The home crumb shifts the list by one, so the current page is at index `crumbs.length`. It is
  // plain text, while the crumbs before it are links.
  return (
    <nav
      aria-label="Breadcrumb"
      className={cx('flex items-center text-xs font-semibold', className)}
    >
      <Button
        size="sm"
        icon="chevronLeft"
        onClick={back}
        className="row-span-2 mr-3 self-start pl-2.5! md:low:mt-1"
      >
        Back
      </Button>
      <ol className="mr-4 flex min-w-0 flex-wrap items-center gap-1.5 text-muted">
        {[HOME, ...crumbs].map(({ path, label }, i) => (
          <li key={path} className="flex items-center gap-1.5">
            {i > 0 && <Icon name="chevronRight" size={12} />}
            {i === crumbs.length ? (
              <span aria-current="page" className="text-ink">
                {label}
              </span>
            ) : (
              <PageLink to={path} className="control reach rounded-full hover:text-ink">
                {label}
              </PageLink>
            )}
          </li>
        ))}
      </ol>
    </nav>
  );
}
