// Routes for the bill design, printing and PDF export.
import { MANAGER, route, uid } from '../../dispatcher';
import { latestOrderId, receiptData, receiptHtml } from './bill';
import { getTemplate, resetTemplate, saveTemplate } from './design';
import { saveEstimatePdf } from './estimate';
import { listPrinters, printReceipt, printTestBill, receiptPdf } from './print';
import { printReport } from './report';

route('print:template', () => getTemplate());
route(
  'print:saveTemplate',
  (payload, context) => saveTemplate(payload?.template, uid(context)),
  MANAGER,
);
route('print:resetTemplate', (_, context) => resetTemplate(uid(context)), MANAGER);

route('print:preview', ({ orderId, opts }) => receiptHtml(orderId, opts ?? {}));
route('print:receiptData', ({ orderId, seat }) => receiptData(orderId, { seat }));
route('print:latestOrderId', () => latestOrderId());

route('print:receipt', ({ orderId, opts }, context) =>
  printReceipt(orderId, opts ?? {}, uid(context)),
);
route('print:pdf', ({ orderId, opts }) => receiptPdf(orderId, opts ?? {}));
route('print:estimate', (cart) => saveEstimatePdf(cart));
route('print:report', (report) => printReport(report), MANAGER);
route('print:printers', () => listPrinters());
route('print:testBill', (bill, context) => printTestBill(bill ?? {}, uid(context)), MANAGER);
