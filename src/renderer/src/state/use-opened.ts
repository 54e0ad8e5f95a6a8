// What a dialog or an editor shows.
import { useCallback, useState } from 'react';

/**
 * Returns the record, or null while closed. `close` closes only what was open in its render: a late
 * response to a save leaves alone what the user has opened since.
 *
 *     const [booking, book, closeBooking] = useOpened<Table>();
 *     <BookModal table={booking} onClose={closeBooking} />
 */
export function useOpened<Item>(): [Item | null, (item: Item) => void, () => void] {
  const [opened, setOpened] = useState<{ item: Item } | null>(null);
  const open = useCallback((item: Item) => setOpened({ item }), []);
  const close = useCallback(() => setOpened((now) => (now === opened ? null : now)), [opened]);
  return [opened?.item ?? null, open, close];
}
