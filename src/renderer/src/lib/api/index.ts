// Every request the window can send, as `api.<group>.<method>`. Each route group has its own file.
import { call } from '../client';
import { account } from './account';
import { android } from './android';
import { attempts } from './attempts';
import { auth } from './auth';
import { branches } from './branches';
import { catalog } from './catalog';
import { clinic } from './clinic';
import { closure } from './closure';
import { customers } from './customers';
import { dealers } from './dealers';
import { importing } from './import';
import { kitchen } from './kitchen';
import { mail } from './mail';
import { me } from './me';
import { offers } from './offers';
import { orders } from './orders';
import { paypal } from './paypal';
import { print } from './print';
import { reports } from './reports';
import { returns } from './returns';
import { settings } from './settings';
import { setup } from './setup';
import { sounds } from './sounds';
import { staff } from './staff';
import { stay } from './stay';
import { stock } from './stock';
import { sync } from './sync';
import { sys } from './sys';
import { tables } from './tables';
import { terminal } from './terminal';
import { upi } from './upi';
import { vision } from './vision';
import { whatsapp } from './whatsapp';

/**
 * Gathers the route groups into one object. A call such as `api.orders.void('o1', 'Wrong table')`
 * becomes the route `orders:void` with the payload `{ id: 'o1', reason: 'Wrong table' }`, and goes
 * to the main process through `call` or `quiet`. Both reject on failure, but only `call` notifies
 * the `onApiError` listeners, and not when the failure ended the session. `raw` skips the mapping
 * of arguments to fields, so it takes the route and its payload as they are.
 */
export const api = {
  /** For the routes that have no method of their own. */
  raw: call,
  account,
  android,
  attempts,
  auth,
  branches,
  catalog,
  clinic,
  closure,
  customers,
  dealers,
  import: importing,
  kitchen,
  mail,
  me,
  offers,
  orders,
  paypal,
  print,
  reports,
  returns,
  settings,
  setup,
  sounds,
  staff,
  stay,
  stock,
  sync,
  sys,
  tables,
  terminal,
  upi,
  vision,
  whatsapp,
};

export { ApiError, call, quiet } from '../client';
