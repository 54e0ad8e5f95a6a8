// Which branch the dashboard covers. Only an owner with several branches has a choice.
import { useState } from 'react';
import { api } from '../../lib/api';
import { useApp, useLoad } from '../../state';

const ALL = { value: 'all', label: 'All branches' };
const COMPARE = { value: 'compare', label: 'Compare branches' };

export function useBranchView() {
  const isOwner = useApp(({ user }) => user?.role === 'owner');
  const mainName = useApp(({ settings }) => settings?.branchName);
  // The session's branch is requested, because the store no longer knows it after a reload.
  const { data, loading } = useLoad(
    () => Promise.all([api.branches.list(), api.auth.branch()]),
    [],
    { enabled: isOwner },
  );
  const [branches = [], here] = data ?? [];
  /** "here", "all", "compare", or another branch's id. */
  const [view, setView] = useState('here');

  const hasChoice = branches.length > 1;
  const others = branches
    .filter(({ id }) => id !== here?.id)
    .map(({ id, name }) => ({ value: id, label: name }));
  const isComparing = view === COMPARE.value;
  const chosen = [...others, ALL].find(({ value }) => value === view);
  const viewName = isComparing ? 'Branch comparison' : (chosen?.label ?? here?.name);

  return {
    /** False until the branches are known, so no figures show under the wrong name meanwhile. */
    isReady: !loading,
    isComparing,
    branch: hasChoice ? (chosen?.value ?? here?.id) : undefined,
    name: hasChoice ? viewName : mainName,
    options: hasChoice
      ? [{ value: 'here', label: `This branch (${here?.name})` }, ...others, ALL, COMPARE]
      : null,
    view,
    setView,
  };
}
