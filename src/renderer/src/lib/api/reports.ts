// Requests for reports and the audit log.
import type { PayloadOf } from '@shared/routes';
import { call } from '../client';
import { method } from './methods';

/**
 * `NonNullable` removes the absent payload, so that `range` and `branch` can be looked up on the
 * type.
 */
type Dashboard = NonNullable<PayloadOf<'reports:dashboard'>>;

/**
 * `z`, `staff` and `gst` share the argument order `from`, `to`, `branch`.
 */
export const reports = {
  audit: method('reports:audit'),
  // `dashboard()` asks for the range 'day' and leaves `branch` undefined.
  dashboard: (range: Dashboard['range'] = 'day', branch?: Dashboard['branch']) =>
    call('reports:dashboard', { range, branch }),
  branchCompare: method('reports:branchCompare', 'range'),
  series: method('reports:series', 'range'),
  insights: method('reports:insights', 'range'),
  z: method('reports:z', 'from', 'to', 'branch'),
  staff: method('reports:staff', 'from', 'to', 'branch'),
  gst: method('reports:gst', 'from', 'to', 'branch'),
  recordGstPayment: method('reports:gstPay'),
  removeGstPayment: method('reports:gstUnpay', 'id'),
};
