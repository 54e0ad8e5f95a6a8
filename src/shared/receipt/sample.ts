// A sample sale for previewing bill designs.
import type { ReceiptData } from './data';

/**
 * Spread into a new array for each address, so changing one address of a sample leaves the other
 * and later samples alone.
 */
const CUSTOMER = ['Nadia Fernando', '18 Lakeside Avenue', 'Kandy 20000', 'LK'];

/**
 * The amounts agree: 48.44 + 35.91 = 84.35, less the discount of 16.87 gives 67.48, which is fully
 * paid. Overriding one amount doesn't recalculate the others.
 */
export function sampleReceipt(overrides: Partial<ReceiptData> = {}): ReceiptData {
  // Overrides come last and replace whole fields: passing lines discards both sample items.
  return {
    storeName: 'Copper Kettle Coffee',
    branchName: 'Main Branch',
    address: '42 Harbour Street, Colombo 01',
    phone: '+94 11 555 0142',
    logo: null,
    orderNo: 'U2205998',
    orderDate: Date.now(),
    shippingMethod: 'Standard',
    shipTo: [...CUSTOMER],
    billTo: [...CUSTOMER],
    cashier: 'Ishan Perera',
    seat: null,
    copyLabel: '',
    lines: [
      {
        sku: 'CKC-1042',
        name: 'Single Origin Highland Arabica Whole Beans, Medium Roast, 1 kg',
        qty: 1,
        unitPrice: 48.44,
        lineTotal: 48.44,
        modifiers: [],
        note: '',
      },
      {
        sku: 'CKC-2310',
        name: 'Stainless Steel Pour-Over Dripper with Reusable Filter',
        qty: 1,
        unitPrice: 35.91,
        lineTotal: 35.91,
        modifiers: [],
        note: '',
      },
    ],
    subtotal: 84.35,
    shipping: 0,
    discount: 16.87,
    tax: 0,
    tip: 0,
    total: 67.48,
    paid: 67.48,
    payments: [{ label: 'CARD', amount: 67.48 }],
    note: '',
    currencySymbol: 'Rs ',
    taxLabel: 'Tax',
    page: 1,
    pages: 1,
    payLater: null,
    ...overrides,
  };
}
