// Routes for reports and GST payments. Reports run on the reader thread, so sales never wait.
import type { ReportQuery } from '@shared/routes/reports';
import { MANAGER, OWNER, requireUser, route, uid } from '../../dispatcher';
import { runReadJob } from '../../reader';
import { deleteGstPayment, recordGstPayment } from './gst-payments';

/**
 * Passes on just these three fields. Number() turns text such as "5" into 5, while a missing bound
 * or plain words become NaN, so the job is not handed text to compare with times.
 */
const cleanQuery = (query: ReportQuery | null): ReportQuery => ({
  from: Number(query?.from),
  to: Number(query?.to),
  branch: query?.branch,
});

route('reports:dashboard', (query, context) => {
  // An owner's choice of branch is passed on. For any other role it is dropped, and the job gets
  // undefined.
  const branch = requireUser(context).role === 'owner' ? query?.branch : undefined;
  return runReadJob('dashboard', query?.range ?? 'day', Date.now(), branch);
});
// The time is read here, so the job is handed the moment of the request and not the moment it
// starts.
route('reports:series', (query) => runReadJob('salesSeries', query?.range ?? 'day', Date.now()));
route(
  'reports:branchCompare',
  (query) => runReadJob('branchComparison', query?.range ?? 'month', Date.now()),
  OWNER,
);
route(
  'reports:insights',
  (query) => runReadJob('insights', query?.range ?? 'month', Date.now()),
  MANAGER,
);

route('reports:z', (query) => runReadJob('zReport', cleanQuery(query)), MANAGER);
route('reports:staff', (query) => runReadJob('staffReport', cleanQuery(query)), MANAGER);
route('reports:gst', (query) => runReadJob('gstReport', cleanQuery(query)), MANAGER);
route(
  'reports:gstPay',
  (payment, context) => recordGstPayment(payment ?? {}, uid(context)),
  MANAGER,
);
route('reports:gstUnpay', (payload, context) => deleteGstPayment(payload?.id, uid(context)), OWNER);
