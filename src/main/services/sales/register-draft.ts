// Stores the ticket on the register, which may hold lines that are on no order yet.
import { isRecord, parseJson } from '@shared/values';
import { sql } from '../../database/sql';

export function readDraft(): object | null {
  const draft = parseJson(sql<string>('SELECT draft FROM register_draft').pluck().get());
  return isRecord(draft) ? draft : null;
}

/** Null once the register is empty. */
export function saveDraft(draft: object | null): void {
  if (draft === null) sql('DELETE FROM register_draft').run();
  else if (!isRecord(draft)) throw new TypeError('That is not a ticket.');
  else {
    sql(
      `INSERT INTO register_draft (id, draft) VALUES (1, ?)
       ON CONFLICT (id) DO UPDATE SET draft = excluded.draft`,
    ).run(JSON.stringify(draft));
  }
}
