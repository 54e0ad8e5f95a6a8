// The website API's access record, the changes to it, and a new secret while it is on show.
import type { ApiAccess, ApiAccessStatus } from '@shared/routes/website';
import { useState } from 'react';
import { api } from '../../../lib/api';
import { toast, useAction, useLoad } from '../../../state';
import { RETRY } from './parts';

/** Runs one change and shows its response. Resolves to whether it succeeded. */
export type RunChange = (
  request: () => Promise<ApiAccessStatus>,
  done?: string,
) => Promise<boolean>;

export interface AccessProps {
  status: ApiAccess;
  busy: boolean;
  run: RunChange;
}

/** Leaves the secret out, so that dismissing it removes the only copy. */
const toAccess = ({ secret: _, ...status }: ApiAccessStatus): ApiAccess => ({
  ...status,
  keys: (status.keys ?? []).map((key) => ({
    ...key,
    scopes: key.scopes ?? [],
    branches: key.branches ?? [],
  })),
  apiScopes: status.apiScopes ?? [],
  branches: status.branches ?? [],
  paymentMethodOptions: status.paymentMethodOptions ?? [],
});

export function useApiAccess() {
  const load = useLoad(() => api.settings.apiAccess().then(toAccess), [], RETRY);
  const [secret, setSecret] = useState('');
  const change = useAction((...[request]: Parameters<RunChange>) => request(), {
    onDone(response, _, done) {
      load.setData(toAccess(response));
      if (response.secret) setSecret(response.secret);
      if (done) toast.success(done);
    },
  });
  return {
    status: load.data,
    error: change.error ?? load.error,
    busy: change.busy,
    run: change.run,
    secret,
    dismissSecret: () => setSecret(''),
  };
}
