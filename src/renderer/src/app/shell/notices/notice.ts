// A background notice, and the helpers for wording and showing it.
import { toast } from '../../../state';
import type { NoticeKind } from '../../../ui';

export interface Notice {
  kind: NoticeKind;
  title: string;
  detail?: string;
}

export function showNotices(notices: readonly Notice[]): void {
  for (const { kind, title, detail } of notices) toast[kind](title, detail);
}
