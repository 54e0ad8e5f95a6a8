// Every service of the practice server. To add one, write its file and list it here.
import type { Service } from '../router';
import { accounts } from './accounts';
import { branding } from './branding';
import { catalogue } from './catalogue';
import { emailSignIn } from './email-sign-in';
import { googleSignIn } from './google-sign-in';
import { invoices } from './invoices';
import { live } from './live';
import { notify } from './notify';
import { pictures } from './pictures';
import { pulse } from './pulse';
import { receipts } from './receipts';
import { shops } from './shops';
import { snapshots } from './snapshots';
import { sounds } from './sounds';
import { staff } from './staff';
import { whatsapp } from './whatsapp';

// In alphabetical order.
export const SERVICES: Service[] = [
  accounts,
  branding,
  catalogue,
  emailSignIn,
  googleSignIn,
  invoices,
  live,
  notify,
  pictures,
  pulse,
  receipts,
  shops,
  snapshots,
  sounds,
  staff,
  whatsapp,
];
