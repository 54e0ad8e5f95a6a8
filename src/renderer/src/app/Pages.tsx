// Shows the page of the current address. An unknown or forbidden address leads to the register.
import { Navigate, Route, Routes, useLocation } from 'react-router';
import { useApp } from '../state/store';
import { ErrorBoundary, pageFallback } from '../ui';
import { PAGES } from './page-table';
import { useIsFloor } from './Register';

export function Pages() {
  const { pathname } = useLocation();
  const visitor = { role: useApp((app) => app.user?.role), isFloor: useIsFloor() };
  const allowed = PAGES.filter(({ isAllowed }) => isAllowed?.(visitor) ?? true);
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
        <Route path="*" element={<Navigate to="/sell" replace />} />
      </Routes>
    </div>
  );
}
