// A name with its amount at the right, and details underneath.
import type { ReactNode } from 'react';
import { money } from '../../lib/format';

interface AmountLineProps {
  name: string;
  amount: number;
  amountClassName?: string;
  children: ReactNode;
}

export function AmountLine({ name, amount, amountClassName, children }: AmountLineProps) {
  return (
    <div className="flex flex-col gap-1">
      <p className="flex justify-between gap-3 font-semibold">
        <span title={name} className="truncate">
          {name}
        </span>
        <span className={amountClassName}>{money(amount)}</span>
      </p>
      {children}
    </div>
  );
}
