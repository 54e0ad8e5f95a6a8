// Routes with which the signed-in user edits their own account.
import type { Call } from './call';
import type { User } from './staff';

export interface MeRoutes {
  'me:photo': Call<{ photo: string | null }, User>;
}
