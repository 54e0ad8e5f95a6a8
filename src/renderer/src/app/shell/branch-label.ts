// The name of the branch that the signed-in person works in.
import { useEffect, useState } from 'react';
import { api } from '../../lib/api';
import { useApp } from '../../state/store';

export function useBranchLabel(): string | null {
  const userId = useApp((app) => app.user?.id);
  const branchId = useApp((app) => app.session?.branchId ?? 'primary');
  const branchName = useApp((app) => app.session?.branchName);
  /** Learnt after signing in, by asking or from a rename. */
  const [learnt, setLearnt] = useState<string | null>(null);

  useEffect(() => {
    setLearnt(null);
    if (!userId || branchName) return;
    let open = true;
    api.auth.branch().then(
      ({ name }) => open && setLearnt(name),
      () => {},
    );
    return () => {
      open = false;
    };
  }, [userId, branchName]);

  useEffect(() => {
    const renamed = ({ detail }: CustomEvent<{ id: string; name: string }>) => {
      if (detail.id === branchId) setLearnt(detail.name);
    };
    window.addEventListener('pelluvo:branch-renamed', renamed);
    return () => window.removeEventListener('pelluvo:branch-renamed', renamed);
  }, [branchId]);

  return userId ? (learnt ?? branchName ?? null) : null;
}
