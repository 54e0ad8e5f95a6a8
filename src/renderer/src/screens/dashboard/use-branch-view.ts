// Which branch the dashboard covers. Only an owner with several branches has a choice; the figures
// of everyone else cover all branches.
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
    () => Promise.all([api.auth.branches(), api.auth.branch()]),
    [],
  );
  const [branches = [], here] = data ?? [];
  /** "here", "all", "compare", or another branch's id. */
  const [view, setView] = useState('here');

  const hasBranches = branches.length > 1;
  const hasChoice = isOwner && hasBranches;
  const others = branches
    .filter(({ id }) => id !== here?.id)
    .map(({ id, name }) => ({ value: id, label: name }));
  const isComparing = view === COMPARE.value;
  const chosen = [...others, ALL].find(({ value }) => value === view);

  function viewName() {
    if (!hasBranches) return mainName;
    if (!isOwner) return ALL.label;
    return isComparing ? 'Branch comparison' : (chosen?.label ?? here?.name);
  }

  return {
    /** False until the branches are known, so no figures show under the wrong name meanwhile. */
    isReady: !loading,
    isComparing,
    branch: hasChoice ? (chosen?.value ?? here?.id) : undefined,
    name: viewName(),
    options: hasChoice
      ? [{ value: 'here', label: `This branch (${here?.name})` }, ...others, ALL, COMPARE]
      : null,
    view,
    setView,
  };
}
