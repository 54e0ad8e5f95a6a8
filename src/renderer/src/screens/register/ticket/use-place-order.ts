// The "Place Order" action and its shortcut. A website order is claimed first.
import { isOnlineOrder } from '@shared/orders';
import { useCallback, useEffect } from 'react';
import { flushSync } from 'react-dom';
import { useCart } from '../../../features/cart/cart';
import { requireUpToDate } from '../../../features/cart/catch-up';
import { claimOnline } from '../../../features/cart/online-orders';
import { useAction } from '../../../state';
import { keepTapsForDialog, takesKeys } from '../../../ui';

export function usePlaceOrder(onCheckout: () => void): { placing: boolean; place: () => void } {
  const { run, busy: placing } = useAction(
    async () => {
      const { orderId } = useCart.getState();
      if (isOnlineOrder(orderId)) await claimOnline(orderId);
      // The payment must not start from an out-of-date total.
      await requireUpToDate();
    },
    {
      failure: 'This order cannot be paid here.',
      // Rendered at once, or a quick tap on "Cash" would ring up the product behind it.
      onDone: () => flushSync(onCheckout),
    },
  );

  const place = useCallback(() => keepTapsForDialog(run()), [run]);

  useEffect(() => {
    // Ctrl+Enter places the order from anywhere on the register.
    const key = ({ key, ctrlKey }: KeyboardEvent) => {
      const isShortcut = key === 'Enter' && ctrlKey && takesKeys(null);
      if (isShortcut && useCart.getState().lines.length > 0) place();
    };
    window.addEventListener('keydown', key);
    return () => window.removeEventListener('keydown', key);
  }, [place]);
  return { placing, place };
}
