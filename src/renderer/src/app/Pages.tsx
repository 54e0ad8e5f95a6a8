// Shows the page of the current address. An unknown or forbidden address leads to the register.
import { Navigate, Route, Routes, useLocation } from 'react-router';
import { useApp } from '../state/store';
import { ErrorBoundary, pageFallback } from '../ui';
import { PAGES } from './page-table';
import { useIsFloor } from './Register';
import { canOpen } from './shell/navigation';

const REGISTER = '/sell';

export function Pages() {
  const { pathname } = useLocation();
  const role = useApp((app) => app.user?.role);
  const isFloor = useIsFloor();
  const allowed = PAGES.filter(
    ({ path, floorOnly }) =>
      // The register sends a role that has none to its own page.
      path === REGISTER || (role && canOpen(path, role) && (!floorOnly || isFloor)),
  );
  return (
    // Keyed by the first path segment, so the fade-in runs between sections but not within one.
    <div key={pathname.split('/')[1] || 'root'} className="fade-in flex h-full min-h-0 flex-col">
      <Routes>
        {allowed.map(({ path, view: View }) => (
          <Route
            key={path}
            path={path}
            element={
              <ErrorBoundary key={path} fallback={pageFallback}>
                <View />
              </ErrorBoundary>
            }
          />
        ))}
        <Route path="*" element={<Navigate to={REGISTER} replace />} />
      </Routes>
    </div>
  );
}
