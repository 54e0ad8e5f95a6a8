// Routes for reports and the audit log.
import type { Call } from './call';

/** One row of the audit log, as stored. */
export interface AuditEntry {
  id: string;
  user_id: string | null;
  action: string;
  entity: string | null;
  entity_id: string | null;
  /** Details of the event, as JSON text. */
  meta: string;
  created_at: number;
  user_name: string | null;
}

export interface ReportsRoutes {
  'reports:audit': Call<{ limit?: number } | null, AuditEntry[]>;
}
