// Every service of the practice server. To add one, write its file and list it here.
import type { Service } from '../router';
import { accounts } from './accounts';
import { branding } from './branding';
import { catalogue } from './catalogue';
import { clinic } from './clinic';
import { closure } from './closure';
import { dealers } from './dealers';
import { emailSignIn } from './email-sign-in';
import { googleSignIn } from './google-sign-in';
import { hardware } from './hardware';
import { invoices } from './invoices';
import { live } from './live';
import { notify } from './notify';
import { pictures } from './pictures';
import { pulse } from './pulse';
import { receipts } from './receipts';
import { releases } from './releases';
import { shops } from './shops';
import { snapshots } from './snapshots';
import { sounds } from './sounds';
import { staff } from './staff';
import { websiteAccess } from './website/access';
import { websiteOrders } from './website/orders';
import { whatsapp } from './whatsapp';

// In alphabetical order.
export const SERVICES: Service[] = [
  accounts,
  branding,
  catalogue,
  clinic,
  closure,
  dealers,
  emailSignIn,
  googleSignIn,
  hardware,
  invoices,
  live,
  notify,
  pictures,
  pulse,
  receipts,
  releases,
  shops,
  snapshots,
  sounds,
  staff,
  websiteAccess,
  websiteOrders,
  whatsapp,
];
