// The migrations, in order. A database's `user_version` is the number already applied.
import { core } from './m01-core';
import { productSearch } from './m02-product-search';
import { vendorLink } from './m03-vendor-link';
import { payLater } from './m04-pay-later';
import { shelvesAndBookings } from './m05-shelves-bookings';
import { hotelStays } from './m06-hotel-stays';
import { branches } from './m07-branches';
import { kitchenTickets } from './m08-kitchen-tickets';
import { mailPinPhotos } from './m09-mail-pin-photos';
import { sharedCatalogue } from './m10-shared-catalogue';
import { branchStock } from './m11-branch-stock';
import { menuAvailability } from './m12-menu-availability';
import { staffSynced } from './m13-staff-synced';
import { menuPrep } from './m14-menu-prep';
import { cookingStart } from './m15-cooking-start';
import { orderRevisions } from './m16-order-revisions';
import { operations } from './m17-operations';
import { taxInclusive } from './m18-tax-inclusive';
import { materials } from './m19-materials';
import { jewellery } from './m20-jewellery';
import { expiryAndDealers } from './m21-expiry-dealers';
import { batchesAndGst } from './m22-batches-gst';
import { warrantyAndReturns } from './m23-warranty-returns';
import { agreedCopies } from './m24-agreed-copies';
import { knownExpiry } from './m25-known-expiry';
import { deletedBranches } from './m26-deleted-branches';
import { paymentAttempts } from './m27-payment-attempts';
import { givenDiscounts } from './m28-given-discounts';
import { droppedCharges } from './m29-dropped-charges';
import { registerDraft } from './m30-register-draft';
import { openBatches } from './m31-open-batches';

/** Append only: never edit or reorder a released migration. */
export const MIGRATIONS: readonly string[] = [
  core,
  productSearch,
  vendorLink,
  payLater,
  shelvesAndBookings,
  hotelStays,
  branches,
  kitchenTickets,
  mailPinPhotos,
  sharedCatalogue,
  branchStock,
  menuAvailability,
  staffSynced,
  menuPrep,
  cookingStart,
  orderRevisions,
  operations,
  taxInclusive,
  materials,
  jewellery,
  expiryAndDealers,
  batchesAndGst,
  warrantyAndReturns,
  agreedCopies,
  knownExpiry,
  deletedBranches,
  paymentAttempts,
  givenDiscounts,
  droppedCharges,
  registerDraft,
  openBatches,
];
