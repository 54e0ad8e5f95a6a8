// Requests for the bill design, printing and PDFs.
import { method } from './methods';

/**
 * `receipt`, `preview` and `pdf` take the same two arguments, so one can replace another for the
 * same order. `testBill` puts the template before the order and carries it in the payload, beside
 * the device's name.
 */
export const print = {
  estimate: method('print:estimate'),
  receipt: method('print:receipt', 'orderId', 'opts'),
  preview: method('print:preview', 'orderId', 'opts'),
  pdf: method('print:pdf', 'orderId', 'opts'),
  printers: method('print:printers'),
  template: method('print:template'),
  saveTemplate: method('print:saveTemplate', 'template'),
  resetTemplate: method('print:resetTemplate'),
  latestOrderId: method('print:latestOrderId'),
  receiptData: method('print:receiptData', 'orderId', 'seat'),
  testBill: method('print:testBill', 'template', 'orderId', 'deviceName'),
  report: method('print:report', 'title', 'sections', 'branch'),
};
