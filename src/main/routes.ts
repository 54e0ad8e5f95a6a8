// Fills the route table: each area enters its own requests as it loads.
import './services/accounts/routes';
import './services/catalogue/routes';
import './services/documents/routes';
import './services/floor/routes';
import './services/online/routes';
import './services/sales/routes';
import './services/setup/routes';
import './services/system/routes';
