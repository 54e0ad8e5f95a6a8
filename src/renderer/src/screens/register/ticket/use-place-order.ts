// The "Place Order" action and its shortcut. A website order is claimed first.
import { isOnlineOrder } from '@shared/orders';
import { messageOf } from '@shared/values';
import { useEffect, useRef, useState } from 'react';
import { useCart } from '../../../features/cart/cart';
import { claimOnline } from '../../../features/cart/online-orders';
import { toast } from '../../../state';
import { takesKeys } from '../../../ui';

export function usePlaceOrder(onCheckout: () => void): { placing: boolean; place: () => void } {
  const [placing, setPlacing] = useState(false);
  async function place() {
    if (placing) return;
    const { orderId } = useCart.getState();
    if (isOnlineOrder(orderId)) {
      setPlacing(true);
      try {
        await claimOnline(orderId);
      } catch (error) {
        toast.error('This order cannot be paid here.', messageOf(error));
        return;
      } finally {
        setPlacing(false);
      }
    }
    onCheckout();
  }

  const latest = useRef(place);
  latest.current = place;
  useEffect(() => {
    // Ctrl+Enter places the order from anywhere on the register.
    const key = ({ key, ctrlKey, repeat }: KeyboardEvent) => {
      const isShortcut = key === 'Enter' && ctrlKey && !repeat && takesKeys(null);
      if (isShortcut && useCart.getState().lines.length > 0) void latest.current();
    };
    window.addEventListener('keydown', key);
    return () => window.removeEventListener('keydown', key);
  }, []);
  return { placing, place };
}
