// Combines the route groups into one type that lists every request the window can send.
import type { AccountRoutes } from './account';
import type { AttemptRoutes } from './attempts';
import type { AuthRoutes } from './auth';
import type { BranchRoutes } from './branches';
import type { CatalogRoutes } from './catalog';
import type { ClinicRoutes } from './clinic';
import type { CustomersRoutes } from './customers';
import type { DealersRoutes } from './dealers';
import type { HousekeepingRoutes } from './housekeeping';
import type { ImportRoutes } from './import';
import type { KitchenRoutes } from './kitchen';
import type { LiveRoutes } from './live';
import type { MailRoutes } from './mail';
import type { MeRoutes } from './me';
import type { MediaRoutes } from './media';
import type { OffersRoutes } from './offers';
import type { OrdersRoutes } from './orders';
import type { PayPalRoutes } from './paypal';
import type { PrintRoutes } from './print';
import type { ReportsRoutes } from './reports';
import type { ReturnsRoutes } from './returns';
import type { SeedRoutes } from './seed';
import type { SettingsRoutes } from './settings';
import type { SetupRoutes } from './setup';
import type { SoundsRoutes } from './sounds';
import type { StaffRoutes } from './staff';
import type { StayRoutes } from './stay';
import type { StockRoutes } from './stock';
import type { SyncRoutes } from './sync';
import type { SystemRoutes } from './sys';
import type { TablesRoutes } from './tables';
import type { TerminalRoutes } from './terminal';
import type { UpiRoutes } from './upi';
import type { VendorRoutes } from './vendor';
import type { VisionRoutes } from './vision';
import type { WebsiteRoutes } from './website';
import type { WhatsAppRoutes } from './whatsapp';

interface Routes
  extends AccountRoutes,
    AttemptRoutes,
    AuthRoutes,
    BranchRoutes,
    CatalogRoutes,
    ClinicRoutes,
    CustomersRoutes,
    DealersRoutes,
    HousekeepingRoutes,
    ImportRoutes,
    KitchenRoutes,
    LiveRoutes,
    MailRoutes,
    MeRoutes,
    MediaRoutes,
    OffersRoutes,
    OrdersRoutes,
    PayPalRoutes,
    PrintRoutes,
    ReportsRoutes,
    ReturnsRoutes,
    SeedRoutes,
    SettingsRoutes,
    SetupRoutes,
    SoundsRoutes,
    StaffRoutes,
    StayRoutes,
    StockRoutes,
    SyncRoutes,
    SystemRoutes,
    TerminalRoutes,
    UpiRoutes,
    TablesRoutes,
    VendorRoutes,
    WebsiteRoutes,
    VisionRoutes,
    WhatsAppRoutes {}

export type RouteName = keyof Routes;
export type PayloadOf<Name extends RouteName> = Routes[Name]['payload'];
export type ResponseOf<Name extends RouteName> = Routes[Name]['response'];

export type { ApiReply, RefusalCode } from './call';
