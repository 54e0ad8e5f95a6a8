// The "Place Order" action and its shortcut. A website order is claimed first.
import { isOnlineOrder } from '@shared/orders';
import { useEffect } from 'react';
import { useCart } from '../../../features/cart/cart';
import { claimOnline } from '../../../features/cart/online-orders';
import { reloadIfChanged } from '../../../features/payment';
import { useAction } from '../../../state';
import { takesKeys } from '../../../ui';

export function usePlaceOrder(onCheckout: () => void): { placing: boolean; place: () => void } {
  const { run: place, busy: placing } = useAction(
    async () => {
      const { orderId } = useCart.getState();
      if (isOnlineOrder(orderId)) await claimOnline(orderId);
      // The payment must not start from an out-of-date total.
      return reloadIfChanged();
    },
    {
      failure: 'This order cannot be paid here.',
      onDone(isCurrent) {
        // An order that another screen has settled leaves an empty ticket.
        if (isCurrent && useCart.getState().lines.length > 0) onCheckout();
      },
    },
  );

  useEffect(() => {
    // Ctrl+Enter places the order from anywhere on the register.
    const key = ({ key, ctrlKey, repeat }: KeyboardEvent) => {
      const isShortcut = key === 'Enter' && ctrlKey && !repeat && takesKeys(null);
      if (isShortcut && useCart.getState().lines.length > 0) void place();
    };
    window.addEventListener('keydown', key);
    return () => window.removeEventListener('keydown', key);
  }, [place]);
  return { placing, place: () => void place() };
}
