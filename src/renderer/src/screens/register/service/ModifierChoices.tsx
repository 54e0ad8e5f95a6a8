// One modifier group on the modifier sheet: its rule and its choices.
import type { ModifierGroup } from '@shared/routes/catalog';
import { useEffect, useRef } from 'react';
import { money } from '../../../lib/format';
import { Badge, cx, Icon } from '../../../ui';
import { togglePick } from './picks';

export interface ModifierChoicesProps {
  group: ModifierGroup;
  /** Counted from 1. */
  position: number;
  picks: readonly string[];
  /** The user tried to add the product without enough picks in this group. */
  isMissing: boolean;
  onChange: (picks: string[]) => void;
}

export function ModifierChoices(props: ModifierChoicesProps) {
  const { group, position, picks, isMissing, onChange } = props;
  const { name, maxSelect, required, modifiers } = group;
  const isFull = maxSelect > 1 && picks.length >= maxSelect;
  const section = useRef<HTMLFieldSetElement>(null);
  useEffect(() => {
    if (isMissing) section.current?.scrollIntoView({ block: 'nearest' });
  }, [isMissing]);

  return (
    <fieldset ref={section} aria-label={name} className="min-w-0">
      <div className="mb-1.5 flex items-center justify-between gap-3">
        <h3 className="font-bold text-ink">
          <span className="text-muted">{position}.</span> {name}
        </h3>
        {required ? (
          <Badge tone={isMissing ? 'danger' : 'brand'}>
            {isMissing ? 'Please choose one' : 'Required'}
          </Badge>
        ) : (
          <Badge tone="muted">{maxSelect > 1 ? `Choose up to ${maxSelect}` : 'Optional'}</Badge>
        )}
      </div>
      <div className="grid grid-cols-3 gap-2 max-sm:grid-cols-2">
        {modifiers.map(({ id, name, priceDelta }) => {
          const isPicked = picks.includes(id);
          return (
            <button
              key={id}
              type="button"
              aria-pressed={isPicked}
              disabled={isFull && !isPicked}
              onClick={() => onChange(togglePick(group, picks, id))}
              className={cx(
                'control press flex min-h-12 items-center gap-2 rounded-field border px-3.5 py-1.5 text-left leading-tight',
                isPicked ? 'border-brand bg-brand text-on-brand' : 'bg-raised hover:border-brand',
                !isPicked && (isMissing ? 'border-danger' : 'border-line'),
              )}
            >
              <span className="min-w-0 flex-1">
                <span className="block font-semibold wrap-anywhere">{name}</span>
                <span className={cx('text-xs', !isPicked && 'text-muted')}>
                  {priceDelta === 0 ? 'Included' : money(priceDelta, { sign: true })}
                </span>
              </span>
              {isPicked && <Icon name="check" size={18} strokeWidth={2.6} />}
            </button>
          );
        })}
      </div>
    </fieldset>
  );
}
