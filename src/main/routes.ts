// Fills the route table: each area registers its routes when it is imported.
import './services/accounts/routes';
import './services/catalogue/routes';
import './services/documents/routes';
import './services/floor/routes';
import './services/hotel/routes';
import './services/gateways/routes';
import './services/kitchen/routes';
import './services/mail/routes';
import './services/online/routes';
import './services/reports/routes';
import './services/online/service-routes';
import './services/sales/routes';
import './services/setup/routes';
import './services/sync/routes';
import './services/system/routes';
import './services/terminal/routes';
import './services/whatsapp/routes';
