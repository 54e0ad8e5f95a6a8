// Loads everything that the reports page shows for one period and branch.
import type { GstReport } from '@shared/routes/gst';
import type { AuditEntry, Period, StaffReport, ZReport } from '@shared/routes/reports';
import { api } from '../../lib/api';
import { toastFailure } from '../../state';

/** Of any kind. Voids, refunds, overrides and price changes are always listed. */
const AUDIT_ENTRIES = 120;

/** Explains how a day's sales and its drawer can differ, on screen and in the printed report. */
export const DRAWER_NOTE =
  'Sales count on the day a bill was opened, and money on the day it moved.';

export interface Figures {
  z: ZReport;
  audit: AuditEntry[];
  /** Null when its request failed; the rest of the page is still of use. */
  gst: GstReport | null;
  staff: StaffReport | null;
}

function showAndSkip(error: unknown): null {
  toastFailure(error);
  return null;
}

export async function loadFigures({ from, to }: Period, branch?: string): Promise<Figures> {
  const [z, audit, gst, staff] = await Promise.all([
    api.reports.z(from, to, branch),
    api.reports.audit({ from, to, limit: AUDIT_ENTRIES }),
    api.reports.gst(from, to, branch).catch(showAndSkip),
    api.reports.staff(from, to, branch).catch(showAndSkip),
  ]);
  return { z, audit, gst, staff };
}
