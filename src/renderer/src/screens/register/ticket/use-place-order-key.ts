// Ctrl+Enter places the order from anywhere on the register.
import { useEffect, useEffectEvent } from 'react';
import { useCart } from '../../../features/cart/cart';
import { takesKeys } from '../../../ui';

export function usePlaceOrderKey(place: () => void): void {
  const press = useEffectEvent(({ key, ctrlKey }: KeyboardEvent) => {
    const isShortcut = key === 'Enter' && ctrlKey && takesKeys(null);
    if (isShortcut && useCart.getState().lines.length > 0) place();
  });
  useEffect(() => {
    const listen = (event: KeyboardEvent) => press(event);
    window.addEventListener('keydown', listen);
    return () => window.removeEventListener('keydown', listen);
  }, []);
}
