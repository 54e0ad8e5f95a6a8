// What every part of the floor page needs to know about the business and the user.
import { profileFor } from '@shared/business';
import { hasRole } from '@shared/roles';
import type { Table, TableStatus } from '@shared/routes/tables';
import { statusLabel } from '../../features/spaces';
import { api } from '../../lib/api';
import { toast, useAction, useApp } from '../../state';

export function useFloor() {
  const profile = useApp((app) => profileFor(app.settings?.businessType ?? 'restaurant'));
  const canEdit = useApp((app) => hasRole(app.user?.role, 'manager'));
  const words = profile.space;
  return {
    profile,
    words,
    /** "table", "room" */
    one: words.one.toLowerCase(),
    /** "tables", "rooms" */
    many: words.many.toLowerCase(),
    isHotel: Boolean(profile.roomFloors),
    canEdit,
  };
}

export function useSetStatus(reload: () => Promise<void>) {
  const { words } = useFloor();
  const request = (table: Table, status: TableStatus) =>
    api.tables.status(table.id, status, table.status);
  return useAction(request, {
    async onDone(changed, table, status) {
      await reload();
      // A space that is booked is "reserved" once it is clean.
      const label = statusLabel(changed?.status ?? status, words).toLowerCase();
      toast.success(`${table.code} marked ${label}.`);
    },
  });
}
