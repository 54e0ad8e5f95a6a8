// Test fixture: a hotel with two rooms, a cleaner and a chef.
import type { Role } from '@shared/roles';
import type { CheckInInput } from '@shared/routes/stay';
import { openShop, signIn } from './shop';
import { startTill } from './till';

export type TestHotel = Awaited<ReturnType<typeof startHotel>>;

export async function startHotel() {
  const till = await startTill();
  const tokens = await openShop(till, { businessType: 'hotel', taxRate: 0 });
  const prices = { rate: 100, extraPersonRate: 15, hourlyRate: 10 };
  for (const id of ['101', '102']) {
    // The id is also the code, so a test can name a room "101" wherever a `tableId` is wanted.
    const room = { id, code: id, name: `Room ${id}`, seats: 2, ...prices };
    await till.ask('tables:save', room, tokens.manager);
  }
  // Creating staff takes the admin's token. The new id is then needed to sign in with the PIN, so
  // each person comes with a token of their own.
  async function hire(name: string, role: Role, pin: string) {
    const { id } = await till.ask('staff:create', { name, role, pin }, tokens.admin);
    return { id, token: await signIn(till, pin, id) };
  }
  return {
    till,
    ...tokens,
    cleaner: await hire('Rosa', 'room_service', '4444'),
    chef: await hire('Kai', 'chef', '5555'),
    /** Checks two guests into room 101, unless the input says otherwise. */
    checkIn: (input: Partial<CheckInInput> = {}) =>
      till.ask('stay:checkIn', { tableId: '101', guests: 2, ...input }, tokens.cashier),
    // Asks the till on each call, so the result shows the room as it is now. Call it again after a
    // change. An unknown id gives undefined.
    room: async (id = '101') =>
      (await till.ask('tables:list', null, tokens.cashier)).find((room) => room.id === id),
  };
}
