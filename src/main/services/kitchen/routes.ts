// Routes for the kitchen and for the notification sound.
import { MANAGER, requireUser, route, uid } from '../../dispatcher';
import { runReadJob } from '../../reader';
import { setAvailable, setPrepTime } from './menu';
import { kitchenHistory, kitchenQueue } from './queue';
import { listSounds, previewSound, selectSound } from './sounds';
import { isSent, kitchenState, returnKitchen, sendKitchen } from './tickets';

route('kitchen:list', () => kitchenQueue());
// No index helps a search, so it may walk a year of tickets.
route('kitchen:history', (query) =>
  query?.search
    ? runReadJob('kitchenHistory', query, Date.now())
    : kitchenHistory(query ?? {}, Date.now()),
);
route('kitchen:send', ({ orderId }, context) => ({
  ok: true,
  ...sendKitchen(orderId, requireUser(context)),
}));
route('kitchen:isSent', ({ orderId }) => isSent(orderId));
route('kitchen:state', ({ orderId, state }, context) => {
  kitchenState(orderId, state, requireUser(context));
  return { ok: true };
});
route('kitchen:return', (input, context) => {
  returnKitchen(input, requireUser(context));
  return { ok: true };
});
route('kitchen:available', ({ productId, available }, context) => {
  setAvailable(productId, Boolean(available), requireUser(context));
  return { ok: true, available: Boolean(available) };
});
route('kitchen:prepTime', ({ productId, minutes }, context) => ({
  ok: true,
  minutes: setPrepTime(productId, minutes, requireUser(context)),
}));

route('sounds:list', () => listSounds(), MANAGER);
route('sounds:preview', ({ id }) => previewSound(id), MANAGER);
route('sounds:select', ({ id }, context) => selectSound(id, uid(context)), MANAGER);
