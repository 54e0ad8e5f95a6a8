// Components shared by the set-up steps.
import { motion } from 'motion/react';
import type { ReactNode } from 'react';
import { Icon, type IconName, springSnappy } from '../../ui';

export function StepDots({ current, total }: { current: number; total: number }) {
  return (
    <div role="img" aria-label={`Step ${current + 1} of ${total}`} className="flex gap-2">
      {Array.from({ length: total }, (_, index) => (
        <motion.span
          // biome-ignore lint/suspicious/noArrayIndexKey: a dot is identified by its position
          key={index}
          initial={false}
          animate={{
            width: index === current ? 28 : 8,
            backgroundColor: index <= current ? 'var(--brand)' : 'var(--line)',
          }}
          transition={springSnappy}
          className="h-2 rounded-full"
        />
      ))}
    </div>
  );
}

export interface StepHeadingProps {
  icon: IconName;
  title: string;
  detail: string;
}

export function StepHeading({ icon, title, detail }: StepHeadingProps) {
  return (
    <div className="flex min-w-0 items-center gap-3.5">
      <span className="grid size-11 shrink-0 place-items-center rounded-field bg-brand text-on-brand">
        <Icon name={icon} size={22} />
      </span>
      <div className="min-w-0">
        <h1 className="text-lg leading-tight font-bold">{title}</h1>
        <p className="mt-0.5 line-clamp-2 text-xs wrap-anywhere text-muted">{detail}</p>
      </div>
    </div>
  );
}

/** One row of a `dl`. */
export function SummaryRow({ label, value }: { label: string; value: string }) {
  return (
    <div className="flex min-w-0 items-baseline justify-between gap-4">
      <dt className="shrink-0 text-muted">{label}</dt>
      <dd className="min-w-0 truncate font-semibold">{value}</dd>
    </div>
  );
}

export function StepTitle({ children }: { children: ReactNode }) {
  return (
    <h2 className="text-center text-2xl font-bold tracking-tight text-balance xl:text-3xl">
      {children}
    </h2>
  );
}
