// Set-up step: pick the business type.

import { BUSINESS_LIST, type BusinessType } from '@shared/business';
import { motion } from 'motion/react';
import { useEffect, useRef, useState } from 'react';
import { Badge, Button, cx, Icon, stagger, staggerChild } from '../../ui';
import { StepTitle } from './step-parts';
import { FEATURES } from './trades';

/** Long enough to see which card was chosen. */
const ADVANCE_DELAY_MS = 240;

export interface ModeStepProps {
  selected: BusinessType | null;
  /** The kinds of business that the owner already has. */
  owned: readonly string[];
  onSelect: (type: BusinessType) => void;
  onBack: () => void;
  backLabel?: string;
}

export function ModeStep({ selected, owned, onSelect, onBack, backLabel = 'Back' }: ModeStepProps) {
  const [chosen, setChosen] = useState(selected);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);

  function choose(type: BusinessType) {
    setChosen(type);
    clearTimeout(timer.current);
    timer.current = setTimeout(() => onSelect(type), ADVANCE_DELAY_MS);
  }

  return (
    <div className="min-h-0 flex-1 overflow-y-auto px-4 pt-2 pb-3 sm:px-8">
      <div className="mx-auto flex min-h-full max-w-[1320px] flex-col justify-center gap-3 xl:gap-7">
        <StepTitle>What kind of business do you run?</StepTitle>
        <motion.div
          variants={stagger()}
          initial="hidden"
          animate="show"
          className="grid gap-3 sm:grid-cols-2 lg:grid-cols-5"
        >
          {BUSINESS_LIST.map(({ id, icon, label, tagline }) => (
            <motion.button
              key={id}
              type="button"
              variants={staggerChild}
              aria-pressed={chosen === id}
              onClick={() => choose(id)}
              className={cx(
                'control press relative flex flex-col rounded-tile border bg-surface p-3.5 text-left xl:p-5 shadow-card',
                chosen === id ? 'border-brand ring-1 ring-brand' : 'border-line hover:border-brand',
              )}
            >
              {chosen === id && (
                <span className="absolute -top-2 -right-2 grid size-6 place-items-center rounded-full bg-brand text-on-brand">
                  <Icon name="check" size={14} strokeWidth={3} />
                </span>
              )}
              <span className="flex min-h-12 items-center gap-3">
                <span className="grid size-12 shrink-0 place-items-center rounded-card bg-brand-soft text-brand-ink">
                  <Icon name={icon} size={24} />
                </span>
                <b className="min-w-0 pr-3 leading-tight xl:text-base">{label}</b>
              </span>
              <span className="mt-3 text-xs leading-snug text-muted">{tagline}</span>
              <span className="mt-2.5 flex flex-col gap-1 text-2xs leading-snug text-muted xl:gap-1.5">
                {FEATURES[id].map(([featureIcon, line]) => (
                  <span key={line} className="flex gap-1.5">
                    <Icon name={featureIcon} size={13} className="mt-px" />
                    {line}
                  </span>
                ))}
              </span>
              {owned.includes(id) && (
                <Badge tone="muted" icon="check" className="mt-3">
                  You already have one
                </Badge>
              )}
            </motion.button>
          ))}
        </motion.div>
        <Button variant="plain" icon="chevronLeft" className="self-center" onClick={onBack}>
          {backLabel}
        </Button>
      </div>
    </div>
  );
}
