// What the dashboard and the reports page share: the GST panel and the PDF export.
export { GstPanel } from './GstPanel';
export { gstPdfSections, halvesText } from './gst-text';
export { billsSection, periodText, usePdfExport } from './pdf';
