// What reception keeps in this window: each doctor's last fee, and bills not yet linked to a visit.

/** Without local storage both are only forgotten, which must not stop the desk. */
function remembered(prefix: string) {
  return {
    get(id: string): string {
      try {
        return localStorage.getItem(prefix + id) ?? '';
      } catch {
        return '';
      }
    },
    set(id: string, value: string | null): void {
      try {
        if (value === null) localStorage.removeItem(prefix + id);
        else localStorage.setItem(prefix + id, value);
      } catch (error) {
        console.error(error);
      }
    },
  };
}

/** The fee field's text, by doctor id. */
export const savedFees = remembered('pelluvo-clinic-fee-');

/** The order's id, by visit id. */
export const unattachedBills = remembered('pelluvo-clinic-bill-');
