// Routes for what the vendor server does on demand: the clinic, the website's API, the dealer link,
// hardware orders, account closure and releases.
import type { Role } from '@shared/roles';
import type { ClinicRoutes } from '@shared/routes/clinic';
import { trimmed } from '@shared/values';
import { ADMIN, OPEN, OWNER, requireUser, route, uid } from '../../dispatcher';
import { serverRequest } from '../vendor/requests';
import {
  apiAccess,
  apiKeyChange,
  claimOnlineOrder,
  createApiSecret,
  onlineOrderDetails,
  releaseOnlineOrder,
  saveApiBranch,
} from '../vendor/website-api';
import { clinicRequest } from './clinic';
import { cancelClosure, closureStatus, confirmClosure, requestCode } from './closure';
import { linkDealer, linkedDealer, previewDealer } from './dealer';
import { checkAppRelease } from './release';

const CLINIC_ROLES: Record<keyof ClinicRoutes, Role> = {
  'clinic:addGiven': 'cashier',
  'clinic:admit': 'cashier',
  'clinic:attachBill': 'cashier',
  'clinic:beds': 'cashier',
  'clinic:billDraft': 'cashier',
  'clinic:board': 'cashier',
  'clinic:call': 'cashier',
  'clinic:cancel': 'cashier',
  'clinic:deleteBed': 'manager',
  'clinic:doctors': 'cashier',
  'clinic:history': 'cashier',
  'clinic:queue': 'cashier',
  'clinic:register': 'cashier',
  'clinic:saveBed': 'manager',
  'clinic:saveNotes': 'cashier',
  'clinic:searchPatients': 'cashier',
  'clinic:toBilling': 'cashier',
};

for (const name of Object.keys(CLINIC_ROLES) as (keyof ClinicRoutes)[]) {
  const action = name.slice('clinic:'.length);
  // The response is relayed as the server sent it, so its type is asserted.
  route(name, (payload, context) => clinicRequest(action, payload, requireUser(context)) as never, {
    minRole: CLINIC_ROLES[name],
  });
}

route('settings:apiAccess', () => apiAccess(), OWNER);
route('settings:createApiSecret', () => createApiSecret(), OWNER);
route('settings:createApiKey', (input) => apiKeyChange('create', input), OWNER);
route('settings:updateApiKey', (input) => apiKeyChange('update', input), OWNER);
route('settings:replaceApiKey', (input) => apiKeyChange('replace', input), OWNER);
route('settings:revokeApiKey', (input) => apiKeyChange('revoke', input), OWNER);
route('settings:saveApiBranch', (input) => saveApiBranch(input), OWNER);

route('orders:claimOnline', ({ id }) => claimOnlineOrder(trimmed(id)));
route('orders:releaseOnline', ({ id }) => releaseOnlineOrder(trimmed(id)));
route('orders:onlineDetails', ({ id }) => onlineOrderDetails(trimmed(id)));

route('settings:dealer', () => linkedDealer(), OWNER);
route('settings:previewDealer', ({ code }) => previewDealer(code), OWNER);
route('settings:linkDealer', ({ code }) => linkDealer(code), OWNER);
route('settings:hardwareOrders', () => serverRequest('/v1/product-orders/mine'), OWNER);

route('closure:status', () => closureStatus(), ADMIN);
route('closure:request', (_, context) => requestCode(uid(context)), ADMIN);
route('closure:confirm', ({ code }, context) => confirmClosure(code, uid(context)), ADMIN);
route('closure:cancel', (_, context) => cancelClosure(uid(context)), ADMIN);

route('sys:appRelease', () => checkAppRelease(), OPEN);
