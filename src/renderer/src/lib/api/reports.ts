import { method } from './methods';

export const reports = {
  audit: method('reports:audit', 'limit'),
  dashboard: method('reports:dashboard', 'range', 'branch'),
  branchCompare: method('reports:branchCompare', 'range'),
  series: method('reports:series', 'range'),
  insights: method('reports:insights', 'range'),
  z: method('reports:z', 'from', 'to', 'branch'),
  staff: method('reports:staff', 'from', 'to', 'branch'),
  gst: method('reports:gst', 'from', 'to', 'branch'),
  recordGstPayment: method('reports:gstPay'),
  removeGstPayment: method('reports:gstUnpay', 'id'),
};
