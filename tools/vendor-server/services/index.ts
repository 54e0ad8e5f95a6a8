// Every service of the practice server. To add one, write its file and list it here.
import type { Service } from '../router';
import { accounts } from './accounts';
import { branding } from './branding';
import { emailSignIn } from './email-sign-in';
import { googleSignIn } from './google-sign-in';
import { notify } from './notify';
import { pictures } from './pictures';
import { shops } from './shops';
import { snapshots } from './snapshots';
import { sounds } from './sounds';

// In alphabetical order.
export const SERVICES: Service[] = [
  accounts,
  branding,
  emailSignIn,
  googleSignIn,
  notify,
  pictures,
  shops,
  snapshots,
  sounds,
];
