// What a dialog or an editor shows.
import { useCallback, useState } from 'react';

/**
 * Returns the record, or null while closed. `close` closes only what was open in its render: a late
 * response to a save leaves alone what the user has opened since. The last value changes with each
 * opening: as the `key` of an editor, it keeps late responses for one record out of the next.
 *
 *     const [booking, book, closeBooking] = useOpened<Table>();
 *     <BookModal table={booking} onClose={closeBooking} />
 */
export function useOpened<Item>(): [Item | null, (item: Item) => void, () => void, number] {
  const [{ item, key }, setOpened] = useState({ item: null as Item | null, key: 0 });
  const open = useCallback((item: Item) => setOpened(({ key }) => ({ item, key: key + 1 })), []);
  const close = useCallback(
    () => setOpened((now) => (now.key === key ? { item: null, key } : now)),
    [key],
  );
  return [item, open, close, key];
}
