// The route tree: which page each address shows, and whom it sends elsewhere.

import { profileFor } from '@shared/business';
import { hasRole, type Role } from '@shared/roles';
import type { ReactNode } from 'react';
import { Navigate, Route, Routes, useLocation } from 'react-router';
import { RetailRegister } from '../screens/register';
import { useApp } from '../state/store';
import { NotThereYet } from './NotThereYet';
import { PageGuard } from './PageGuard';

/** These three never stand at the register. */
const OWN_PAGE: Partial<Record<Role, string>> = {
  chef: '/kitchen',
  doctor: '/clinic/doctor',
  nurse: '/clinic/ward',
};

const HOME = <Navigate to="/sell" replace />;

const useRole = () => useApp((app) => app.session?.user.role);

const useIsFloor = () =>
  useApp((app) => profileFor(app.settings?.businessType).register === 'floor');

function Register() {
  const role = useRole();
  const isFloor = useIsFloor();
  const ownPage = role && OWN_PAGE[role];
  if (ownPage) return <Navigate to={ownPage} replace />;
  return isFloor ? <NotThereYet name="The floor register" /> : <RetailRegister />;
}

function FloorOnly({ children }: { children: ReactNode }) {
  return useIsFloor() ? children : HOME;
}

function ManagersOnly({ children }: { children: ReactNode }) {
  return hasRole(useRole(), 'manager') ? children : HOME;
}

export function Pages() {
  const { pathname } = useLocation();
  return (
    // Within one section only the page changes; another section enters afresh.
    <div key={pathname.split('/')[1] || 'root'} className="fade-in flex h-full min-h-0 flex-col">
      <PageGuard>
        <Routes>
          <Route path="/sell" element={<Register />} />
          <Route
            path="/floor"
            element={
              <FloorOnly>
                <NotThereYet name="The floor plan" />
              </FloorOnly>
            }
          />
          <Route path="/dashboard" element={<NotThereYet name="The dashboard" />} />
          <Route path="/orders" element={<NotThereYet name="The list of receipts" />} />
          <Route path="/pending" element={<NotThereYet name="The list of unpaid bills" />} />
          <Route path="/inventory" element={<NotThereYet name="The stock page" />} />
          <Route path="/inventory/import" element={<NotThereYet name="Importing products" />} />
          <Route
            path="/dealers"
            element={
              <ManagersOnly>
                <NotThereYet name="The dealer page" />
              </ManagersOnly>
            }
          />
          <Route path="/sale" element={<NotThereYet name="The page of offers" />} />
          <Route path="/vision" element={<NotThereYet name="Product recognition" />} />
          <Route path="/housekeeping" element={<NotThereYet name="The housekeeping page" />} />
          <Route path="/shared" element={<NotThereYet name="The shared activity" />} />
          <Route path="/kitchen" element={<NotThereYet name="The kitchen board" />} />
          <Route path="/branches" element={<NotThereYet name="The branch page" />} />
          <Route path="/whatsapp-sender" element={<NotThereYet name="The WhatsApp sender" />} />
          <Route path="/clinic" element={<NotThereYet name="The reception" />} />
          <Route path="/clinic/doctor" element={<NotThereYet name="The doctor’s page" />} />
          <Route path="/clinic/ward" element={<NotThereYet name="The ward page" />} />
          <Route path="/staff" element={<NotThereYet name="The staff page" />} />
          <Route path="/reports" element={<NotThereYet name="The reports page" />} />
          <Route
            path="/settings/*"
            element={
              <ManagersOnly>
                <NotThereYet name="The settings page" />
              </ManagersOnly>
            }
          />
          <Route path="*" element={HOME} />
        </Routes>
      </PageGuard>
    </div>
  );
}
