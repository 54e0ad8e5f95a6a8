// The payment methods, in display order.
import type { IconName } from '../../ui';

export interface Method {
  id: 'cash' | 'later' | 'estimate';
  label: string;
  hint: string;
  icon: IconName;
  /** Hidden when paying a share of a bill. */
  wholeOnly?: boolean;
}

export const METHODS: readonly Method[] = [
  { id: 'cash', label: 'Cash', hint: 'Drawer', icon: 'cash' },
  {
    id: 'later',
    label: 'Pay later',
    hint: 'Part now, rest later',
    icon: 'clock',
    wholeOnly: true,
  },
  {
    id: 'estimate',
    label: 'Extract Estimate',
    hint: 'Quotation PDF - no sale',
    icon: 'receipt',
  },
];
