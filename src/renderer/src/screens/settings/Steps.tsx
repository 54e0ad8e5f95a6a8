// A numbered list of steps, for the help cards of the settings tabs.
import { Children, type ReactNode } from 'react';

/** Each child is one step. */
export function Steps({ children }: { children: ReactNode }) {
  return (
    <ol className="flex flex-col gap-3">
      {Children.map(children, (step, index) => (
        <li className="flex gap-3 text-sm leading-relaxed text-muted [&_b]:font-semibold [&_b]:text-ink">
          <span className="grid size-6 shrink-0 place-items-center rounded-full bg-brand-soft text-xs font-bold text-brand-ink">
            {index + 1}
          </span>
          {step}
        </li>
      ))}
    </ol>
  );
}

export function TitledSteps({ steps }: { steps: readonly (readonly string[])[] }) {
  return (
    <Steps>
      {steps.map(([title, detail]) => (
        <p key={title}>
          <b className="block">{title}</b>
          {detail}
        </p>
      ))}
    </Steps>
  );
}
