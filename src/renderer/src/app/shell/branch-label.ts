// The name of the branch that the signed-in user works in.
import { useEffect, useState } from 'react';
import { api } from '../../lib/api';
import { useApp } from '../../state/store';
import { useLoad } from '../../state/use-load';

export function useBranchLabel(): string | undefined {
  const branchId = useApp((app) => app.session?.branchId ?? 'primary');
  const mainName = useApp((app) => app.settings?.branchName);
  const sessionName = useApp((app) => app.session?.branchName);
  const branch = useLoad(api.auth.branch, [branchId], { enabled: !sessionName });
  const [newName, setNewName] = useState<string>();

  useEffect(() => {
    const onRenamed = ({ detail }: WindowEventMap['pelluvo:branch-renamed']) => {
      if (detail.id === branchId) setNewName(detail.name);
    };
    window.addEventListener('pelluvo:branch-renamed', onRenamed);
    return () => window.removeEventListener('pelluvo:branch-renamed', onRenamed);
  }, [branchId]);

  // The main branch's name is a setting, which the store keeps up to date.
  if (branchId === 'primary' && mainName) return mainName;
  return newName ?? sessionName ?? branch.data?.name;
}
