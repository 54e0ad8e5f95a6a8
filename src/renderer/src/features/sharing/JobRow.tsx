// One line in a list of bills handed to the shop's WhatsApp phone.
import type { ReactNode } from 'react';
import { relative } from '../../lib/format';

export interface JobRowProps {
  orderNo: string;
  phone: string;
  at: number;
  /** Its status, at the right. */
  children: ReactNode;
}

export function JobRow({ orderNo, phone, at, children }: JobRowProps) {
  return (
    <li className="flex min-h-12 items-center gap-2 py-1.5 text-sm">
      <span className="flex min-w-0 flex-1 flex-wrap gap-x-3">
        <b className="font-semibold">{orderNo || 'Bill'}</b>
        <span className="text-muted">
          +{phone} · {relative(at)}
        </span>
      </span>
      {children}
    </li>
  );
}
