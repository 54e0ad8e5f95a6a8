// The page at "/sell": the register that suits the business, or the role's own page.
import { profileFor } from '@shared/business';
import type { Role } from '@shared/roles';
import { Navigate } from 'react-router';
import { RestaurantRegister, RetailRegister } from '../screens/register';
import { useApp } from '../state/store';

/** These roles never work at the register. */
const HOME_BY_ROLE: Partial<Record<Role, string>> = {
  chef: '/kitchen',
  doctor: '/clinic/doctor',
  nurse: '/clinic/ward',
};

export const useIsFloor = () =>
  useApp((app) => profileFor(app.settings?.businessType).register === 'floor');

export function Register() {
  const home = useApp((app) => app.user && HOME_BY_ROLE[app.user.role]);
  const isFloor = useIsFloor();
  if (home) return <Navigate to={home} replace />;
  return isFloor ? <RestaurantRegister /> : <RetailRegister />;
}
