// The cover that the ticket belongs to, and the space's name and guests on the ticket.
import type { Table, TableSession } from '@shared/routes/tables';
import { api } from '../../lib/api';
import { toast } from '../../state';
import { useCart } from './cart';

export type SeatedSpace = Table & { session: TableSession };

const cart = () => useCart.getState();

/** The heading of a ticket that is bound to this space: "Window · T1", but just "Table T1". */
export function ticketLabel({ name, code }: Pick<Table, 'name' | 'code'>): string {
  const words = ` ${name.toUpperCase().replace(/[(),#]/g, ' ')} `;
  return words.includes(` ${code} `) ? name : `${name} · ${code}`;
}

/** Returns undefined once the cover is closed. */
export async function findSpace(sessionId: string): Promise<SeatedSpace | undefined> {
  for (const space of await api.tables.list()) {
    const covers = [space.session, ...(space.otherSessions ?? [])];
    const session = covers.find((cover) => cover?.id === sessionId);
    if (session) return { ...space, session };
  }
  return undefined;
}

/** Shows the space's name and guests on the ticket. */
export function bindTo(space: SeatedSpace | undefined): void {
  const { lines, tableSessionId, guests: seats, setTable } = cart();
  // Seats can be added on the register, beyond the number of guests that were seated.
  const added = space?.session.id === tableSessionId ? seats : 1;
  const used = lines.map(({ seat }) => seat ?? 0);
  const guests = Math.max(space?.session.guests ?? 1, added, ...used);
  if (space) setTable(space.session.id, ticketLabel(space), guests, space.session.stay !== null);
  else setTable(tableSessionId, null, guests);
}

/**
 * Brings the ticket's heading up to date: a resumed order knows only its cover's id, and another
 * screen may have moved or closed the cover. A sale saved on a closed one would be on no table.
 */
export async function followCover(sessionId: string): Promise<SeatedSpace | undefined> {
  const space = await findSpace(sessionId);
  const { tableSessionId, tableLabel, lines, setTable } = cart();
  if (tableSessionId !== sessionId) return undefined;
  if (space) {
    bindTo(space);
    return space;
  }
  setTable(null, null, 1);
  if (lines.length > 0 && tableLabel) {
    toast.info(`${tableLabel} was closed on another screen.`, 'This is a counter order now.');
  }
  return undefined;
}
