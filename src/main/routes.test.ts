// Who may call what. The table is typed over every route name, so a new route needs a line here.
import type { Role } from '@shared/roles';
import type { RouteName } from '@shared/routes';
import { expect, it } from 'vitest';
import { route, routes } from './dispatcher';
import './routes';

/** Each route's lowest role; null needs no session. Keep it sorted, so that additions merge. */
const LOWEST_ROLES: Record<RouteName, Role | null> = {
  'account:businesses': null,
  'account:catalogue': null,
  'account:chooseBusiness': null,
  'account:connect': null,
  'account:createBusiness': null,
  'account:emailCancel': null,
  'account:emailPoll': null,
  'account:emailResend': null,
  'account:emailStart': null,
  'account:googleCancel': null,
  'account:googleConfirm': null,
  'account:googlePoll': null,
  'account:googleResend': null,
  'account:googleStart': null,
  'account:link': null,
  'account:login': null,
  'account:me': null,
  'account:setServer': null,
  'account:signOut': null,
  'account:signup': null,
  'account:status': null,

  'auth:branch': null,
  'auth:branches': null,
  'auth:branding': null,
  'auth:count': null,
  'auth:loginPassword': null,
  'auth:loginPin': null,
  'auth:logout': null,
  'auth:me': null,
  'auth:override': 'cashier',
  'auth:users': null,

  'branches:create': 'owner',
  'branches:delete': 'owner',
  'branches:deleteCheck': 'owner',
  'branches:list': 'owner',
  'branches:rename': 'owner',

  'catalog:alerts': 'cashier',
  'catalog:applyImages': 'manager',
  'catalog:autoPhoto': 'manager',
  'catalog:byBarcode': 'cashier',
  'catalog:categories': 'cashier',
  'catalog:customItem': 'cashier',
  'catalog:deleteCategory': 'manager',
  'catalog:deleteModifierGroup': 'manager',
  'catalog:deleteProduct': 'manager',
  'catalog:imageThumbnail': 'manager',
  'catalog:matchImages': 'manager',
  'catalog:modifierGroups': 'cashier',
  'catalog:photoCredit': 'manager',
  'catalog:photoOptions': 'manager',
  'catalog:product': 'cashier',
  'catalog:products': 'cashier',
  'catalog:saveCategory': 'manager',
  'catalog:saveImage': 'manager',
  'catalog:saveModifierGroup': 'manager',
  'catalog:saveProduct': 'manager',

  'customers:create': 'cashier',
  'customers:list': 'cashier',
  'customers:search': 'cashier',

  'dealers:names': 'manager',
  'dealers:products': 'manager',
  'dealers:report': 'manager',

  'import:exportProducts': 'manager',
  'import:preview': 'manager',
  'import:run': 'manager',
  'import:template': 'manager',

  'me:photo': 'cashier',

  'media:save': 'cashier',

  'offers:delete': 'manager',
  'offers:lines': 'cashier',
  'offers:list': 'cashier',
  'offers:save': 'manager',

  'orders:credit': 'cashier',
  'orders:creditSummary': 'cashier',
  'orders:get': 'cashier',
  'orders:hasOnline': 'cashier',
  'orders:held': 'cashier',
  'orders:hold': 'cashier',
  'orders:list': 'cashier',
  'orders:putOnCredit': 'cashier',
  'orders:refund': 'manager',
  'orders:resume': 'cashier',
  'orders:save': 'cashier',
  'orders:tender': 'cashier',
  'orders:totals': 'cashier',
  'orders:void': 'manager',

  'payments:plannedGateways': 'owner',

  'print:estimate': 'cashier',
  'print:latestOrderId': 'cashier',
  'print:pdf': 'cashier',
  'print:preview': 'cashier',
  'print:printers': 'cashier',
  'print:receipt': 'cashier',
  'print:receiptData': 'cashier',
  'print:report': 'manager',
  'print:resetTemplate': 'manager',
  'print:saveTemplate': 'manager',
  'print:template': 'cashier',
  'print:testBill': 'manager',

  'reports:audit': 'manager',

  'returns:list': 'manager',
  'returns:record': 'manager',

  'settings:get': null,
  'settings:secureAvailable': null,
  'settings:set': 'manager',
  'settings:shopLogo': 'manager',
  'settings:theme': 'cashier',

  'setup:complete': null,
  'setup:hasCatalogue': null,
  'setup:owner': null,
  'setup:resetTransactions': 'admin',
  'setup:seed': 'admin',
  'setup:switchMode': 'admin',

  'staff:create': 'manager',
  'staff:createWithPin': null,
  'staff:deactivate': 'admin',
  'staff:delete': 'admin',
  'staff:footprint': 'admin',
  'staff:list': 'manager',
  'staff:update': 'manager',

  'stock:adjust': 'manager',
  'stock:batchExpiry': 'manager',
  'stock:batches': 'cashier',
  'stock:history': 'cashier',
  'stock:log': 'manager',
  'stock:low': 'cashier',
  'stock:set': 'manager',

  'sys:backup': 'admin',
  'sys:exportDb': 'admin',
  'sys:mediaDir': null,
  'sys:openExternal': null,
  'sys:pickFile': 'manager',
  'sys:pickImage': 'cashier',
  'sys:pickImageFolder': 'manager',
  'sys:quit': null,
  'sys:relaunch': 'admin',
  'sys:saveText': 'manager',
  'sys:showItem': 'cashier',
  'sys:version': null,

  'tables:addFloors': 'manager',
  'tables:addMany': 'manager',
  'tables:book': 'cashier',
  'tables:close': 'cashier',
  'tables:delete': 'manager',
  'tables:list': 'cashier',
  'tables:merge': 'cashier',
  'tables:save': 'manager',
  'tables:seat': 'cashier',
  'tables:seedSample': 'manager',
  'tables:status': 'cashier',
  'tables:summary': 'cashier',
  'tables:transfer': 'cashier',
  'tables:unmerge': 'cashier',
  'tables:updateMany': 'manager',
};

// Importing `./routes` fills the `routes` map as a side effect, and this compares the whole map
// with the table. The compiler already rejects a table that lacks a route name or has an unknown
// one, but it can't tell whether an area really registers the route, or with which role. That only
// shows at run time, for example when an area's import is dropped from `routes.ts`.
it('registers every route, with its lowest role', () => {
  // Reduces each map entry to its role, so handlers play no part in the comparison. A route that
  // needs no session has to carry null: `toEqual` tells null from undefined, so a role that was
  // left undefined fails against a null in the table.
  const registered = Object.fromEntries([...routes].map(([name, { minRole }]) => [name, minRole]));
  // Compares by key, so the order in which the areas are imported doesn't matter. A changed role
  // shows up as a difference on that one name: if `stock:set` were registered for cashiers, the
  // output would have 'cashier' against 'manager'. Changing who may call a route therefore takes
  // an edit in the table as well.
  expect(registered).toEqual(LOWEST_ROLES);
});

// Areas register while they are being imported, so without the error a second registration could
// replace the first one's handler and role, with the outcome depending on import order.
it('throws when a route is registered twice, and keeps the first', () => {
  // Takes the entry that the import of `./routes` has put there. The name has to be one that is
  // really registered, or the call below would be a first registration and wouldn't throw.
  const first = routes.get('sys:backup');
  // The message names the route, so a duplicate can be found from the error alone. The arrow
  // function lets `expect` catch the error, and the handler passed here is never called.
  expect(() => route('sys:backup', () => '')).toThrow('"sys:backup" is registered twice');
  // `toBe` checks that it is the same object, not an equal one. This would also catch a `route`
  // that stores the new entry first and throws afterwards. The map is shared by the tests in this
  // file.
  expect(routes.get('sys:backup')).toBe(first);
});
