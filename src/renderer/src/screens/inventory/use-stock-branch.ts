// Which branch's stock the page shows. An owner can switch to another branch while the page is open.
import { useLayoutEffect, useState } from 'react';
import { api } from '../../lib/api';
import { setStockBranch } from '../../lib/client';
import { useLoad } from '../../state';

export function useStockBranch() {
  const { data: branches = [] } = useLoad(() => api.auth.branches(), []);
  const { data: myBranch } = useLoad(() => api.auth.branch(), []);
  const [viewId, setViewId] = useState<string | null>(null);

  // A layout effect, so the override is set before this page loads and gone before the next one does.
  useLayoutEffect(() => {
    setStockBranch(viewId);
    return () => setStockBranch(null);
  }, [viewId]);

  const shown = branches.find(({ id }) => id === (viewId ?? myBranch?.id)) ?? myBranch;
  return {
    branches,
    shown,
    /** Null while the user's own branch is shown. */
    viewId,
    /** Null in a business with only one branch. */
    name: branches.length > 1 ? shown?.name || 'this branch' : null,
    choose: (id: string) => setViewId(id === myBranch?.id ? null : id),
  };
}
