// Routes for hotel stays and housekeeping.
import type { User } from '@shared/routes/staff';
import { MANAGER, type RequestContext, requireUser, route, uid } from '../../dispatcher';
import { assertReception, assertWorker } from './access';
import { addDocuments, openDocument, pickDocuments, removeDocument } from './documents';
import { listFound, recordFound, returnFound, roomContext } from './found-property';
import { listNotices, markNoticesRead } from './notices';
import { reopenStayBill, syncStayBill } from './stay-bill';
import { checkIn, stayDetail, updateStay } from './stays';
import { assignTask, progressTask, requestPreparation } from './tasks';
import { listTasks, requireTask, taskHistory } from './worklist';

route('stay:checkIn', (input, context) => checkIn(input, uid(context)));
route('stay:update', ({ sessionId, patch }, context) => updateStay(sessionId, patch, uid(context)));
route('stay:detail', ({ sessionId }) => stayDetail(sessionId));
route('stay:sync', ({ sessionId, reopen }, context) =>
  (reopen ? reopenStayBill : syncStayBill)(sessionId, uid(context)),
);
route('stay:addDocuments', ({ sessionId, documents }, context) =>
  addDocuments(sessionId, documents, uid(context)),
);
route('stay:removeDocument', ({ id }, context) => removeDocument(id, uid(context)), MANAGER);
route('stay:openDocument', ({ id }) => openDocument(id));
route('stay:pickDocuments', (_, { window }) => pickDocuments(window));

const guardedBy =
  (assertAllowed: (user: User) => void) =>
  <Input, Result>(handler: (input: Input, user: User) => Result) =>
  (input: Input, context: RequestContext): Result => {
    const user = requireUser(context);
    assertAllowed(user);
    return handler(input, user);
  };
const forWorkers = guardedBy(assertWorker);
const forReception = guardedBy(assertReception);

route(
  'housekeeping:list',
  forWorkers((input) => listTasks(Boolean(input?.history))),
);
route(
  'housekeeping:task',
  forWorkers(({ id }) => requireTask(id)),
);
route(
  'housekeeping:history',
  forWorkers(({ id }) => taskHistory(id)),
);
route('housekeeping:assign', forReception(assignTask));
route('housekeeping:progress', forWorkers(progressTask));
route('housekeeping:prepare', forReception(requestPreparation));
route(
  'housekeeping:roomContext',
  forWorkers(({ tableId }) => roomContext(tableId)),
);
route(
  'housekeeping:found',
  forWorkers((input) => listFound(input?.photosOf)),
);
route('housekeeping:recordFound', forWorkers(recordFound));
route('housekeeping:returnFound', forReception(returnFound));
route(
  'housekeeping:notifications',
  forWorkers((_, user) => listNotices(user)),
);
route('housekeeping:readNotifications', forWorkers(markNoticesRead));
