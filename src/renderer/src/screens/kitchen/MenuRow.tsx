// A dish on the kitchen's menu, with its cooking time and its availability switch.
import type { Product } from '@shared/routes/catalog';
import { digitsOf } from '@shared/values';
import { memo, useState } from 'react';
import { ProductArt } from '../../features/product-art';
import { api } from '../../lib/api';
import { num } from '../../lib/format';
import { shortageOf } from '../../lib/shortage';
import { type Load, toast, useAction } from '../../state';
import { cx, Input, Switch } from '../../ui';

/** Four columns, or two rows of two on a phone. A table could not wrap like that. */
export const MENU_COLUMNS =
  'grid grid-cols-[minmax(0,1fr)_auto] items-center gap-x-4 gap-y-1 px-4 md:grid-cols-[minmax(0,1fr)_9rem_7rem_11rem]';

interface MenuRowProps {
  dish: Product;
  setMenu: Load<Product[]>['setData'];
}

export const MenuRow = memo(function MenuRow({ dish, setMenu }: MenuRowProps) {
  const { id, name, unavailable, prepMinutes } = dish;
  /** The text being typed. Until the field is left, reloads don't touch it. */
  const [typed, setTyped] = useState<string | null>(null);
  const update = (patch: Partial<Product>) =>
    setMenu((dishes) => dishes.map((other) => (other.id === id ? { ...other, ...patch } : other)));

  const saveTime = useAction((minutes: number | null) => api.kitchen.setPrepTime(id, minutes), {
    onDone: ({ minutes }) => {
      update({ prepMinutes: minutes });
      toast.success(
        minutes ? `${name}: ${minutes} min to cook.` : `${name}: cooking time cleared.`,
      );
    },
  });
  const toggle = useAction((available: boolean) => api.kitchen.setAvailable(id, available), {
    onDone: ({ available }) => {
      update({ unavailable: !available });
      toast.success(available ? `${name} is available again.` : `${name} is now not available.`);
    },
  });

  async function leaveField() {
    if (typed === null) return;
    const minutes = typed === '' ? null : Number(typed);
    if (minutes !== prepMinutes) await saveTime.run(minutes);
    setTyped(null);
  }

  return (
    <li
      className={cx(
        MENU_COLUMNS,
        'py-2 [contain-intrinsic-height:auto_56px] [content-visibility:auto]',
        unavailable && 'bg-raised text-muted',
      )}
    >
      <div className="flex min-w-0 items-center gap-3">
        <ProductArt
          compact
          name={name}
          imagePath={dish.imagePath}
          rounded="rounded-field"
          className={cx('size-14 shrink-0', unavailable && 'opacity-60 grayscale')}
        />
        <div className="min-w-0">
          <p className="text-base leading-snug font-semibold wrap-anywhere">{name}</p>
          <p className="truncate text-xs text-muted">{dish.categoryName || 'Uncategorised'}</p>
        </div>
      </div>
      <Stock {...dish} />
      <Input
        aria-label={`Cooking time for ${name} in minutes`}
        className="w-28 max-md:order-3 max-md:justify-self-end"
        data-scan="refuse"
        inputMode="numeric"
        autoComplete="off"
        placeholder="-"
        suffix="min"
        disabled={saveTime.busy}
        value={typed ?? prepMinutes ?? ''}
        onChange={({ target }) => setTyped(digitsOf(target.value).slice(0, 3))}
        onKeyDown={({ key, currentTarget }) => key === 'Enter' && currentTarget.blur()}
        onBlur={leaveField}
      />
      <div className="flex items-center justify-end gap-2.5">
        <span
          className={cx(
            'font-semibold max-md:text-xs',
            unavailable ? 'text-danger' : 'text-brand-ink',
          )}
        >
          {unavailable ? 'Not available' : 'Available'}
        </span>
        <Switch
          aria-label={`${name} is available`}
          checked={!unavailable}
          disabled={toggle.busy}
          onChange={toggle.run}
        />
      </div>
    </li>
  );
});

function Stock(dish: Product) {
  const place = 'max-md:order-2 max-md:pl-17';
  if (dish.trackStock !== 1) return <p className={cx(place, 'text-muted')}>Not counted</p>;
  const shortage = shortageOf(dish);
  const tone = shortage && { out: 'text-danger', low: 'text-warn' }[shortage];
  return (
    <p className={cx(place, 'font-semibold', tone)}>
      {num(dish.stockQty)} {dish.unit}
      {shortage && ` - ${shortage}`}
    </p>
  );
}
