// The default sign-in backdrop: a tilted grid of sample product tiles.
import { useDeferredValue } from 'react';
import { ProductArt } from '../../features/product-art';
import { Icon } from '../../ui';

const GOODS = [
  'Orange juice',
  'Hammer',
  'Croissant',
  'Camera session',
  'Iced coffee',
  'Paint',
  'Flat white',
  'Car wash',
  'Salad bowl',
  'Bulb',
  'Cola',
  'Photo frame',
  'Green tea',
  'Rice',
  'Muffin',
  'Syrup',
  'Latte',
  'Cable',
  'Toast',
  'Hibiscus tea',
  'Timber',
  'Mocha',
  'Tablets',
  'Sparkling water',
  'Breakfast plate',
  'Espresso',
  'Screwdriver',
  'Earl Grey tea',
  'Bread',
  'Screen wash',
];

/** Deliberately not animated, because the sign-in page may stay open all night. */
export function GoodsWall() {
  // Deferred, so that rendering the tiles does not delay the sign-in form.
  const goods = useDeferredValue(GOODS, []);
  return (
    <div
      aria-hidden="true"
      className="absolute inset-0 -z-10 grid place-items-center mask-radial-[75%_65%] mask-radial-from-35% mask-radial-to-100%"
    >
      <div className="grid w-[1130px] shrink-0 -rotate-12 grid-cols-6 gap-4">
        {goods.map((name) => (
          <span
            key={name}
            className="relative rounded-[26px] border border-line bg-surface p-3 even:translate-y-8"
          >
            <ProductArt name={name} rounded="rounded-[18px]" className="aspect-square" />
            <span className="absolute right-5 bottom-5 grid size-8 place-items-center rounded-full bg-brand-soft text-brand-ink">
              <Icon name="plus" size={16} />
            </span>
          </span>
        ))}
      </div>
    </div>
  );
}
