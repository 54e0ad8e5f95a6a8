// The strip under the header that says when nothing from this till reaches the others.
import { hasRole } from '@shared/roles';
import { CONFLICTS_NEED_REVIEW } from '@shared/routes/live';
import { useNavigate } from 'react-router';
import { useApp } from '../../state/store';
import { Button, Strip } from '../../ui';

export function PausedStrip() {
  const navigate = useNavigate();
  const reason = useApp(({ sync }) => (sync?.paused ? sync.lastError : null));
  const isManager = useApp((app) => hasRole(app.user?.role, 'manager'));
  if (!reason) return null;
  const whatToDo =
    reason === CONFLICTS_NEED_REVIEW ? 'A manager has to settle a conflict first.' : reason;
  return (
    <Strip
      label="Sharing paused"
      icon="cloudOff"
      tone="danger"
      text={`Nothing from this till reaches the other tills. ${whatToDo}`}
    >
      {isManager && <Button onClick={() => navigate('/shared')}>Shared activity</Button>}
    </Strip>
  );
}
