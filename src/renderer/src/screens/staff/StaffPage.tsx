// The staff accounts as cards, each of which opens the editor.

import type { User } from '@shared/routes/staff';
import { plural } from '@shared/words';
import { useState } from 'react';
import { api } from '../../lib/api';
import { money, num, relative } from '../../lib/format';
import { useApp, useLastValue, useLoad, useOpened } from '../../state';
import {
  Avatar,
  Badge,
  Button,
  cx,
  EmptyState,
  Loaded,
  Page,
  Skeleton,
  Stat,
  Switch,
} from '../../ui';
import { roleLabel } from './roles';
import { StaffEditor } from './StaffEditor';

export function StaffPage() {
  const selfId = useApp((app) => app.user?.id);
  const [showInactive, setShowInactive] = useState(false);
  const users = useLoad(() => api.staff.list(showInactive), [showInactive]);
  const [editing, edit, closeEditor, editorKey] = useOpened<User | 'new'>();
  // The account stays set while the drawer slides out.
  const edited = useLastValue(editing);
  const branches = useLoad(api.auth.branches, [editorKey], { enabled: editing !== null });
  const activeCount = users.data?.filter(({ active }) => active).length ?? 0;

  return (
    <Page
      eyebrow="Terminal onboarding"
      title="Staff & permissions"
      subtitle={users.data ? `${plural(activeCount, 'active account')} on this terminal` : null}
      actions={
        <>
          <Switch
            label="Show deactivated"
            className="mr-2 w-auto! gap-2.5!"
            checked={showInactive}
            onChange={setShowInactive}
          />
          <Button variant="primary" icon="plus" onClick={() => edit('new')}>
            Register staff member
          </Button>
        </>
      }
    >
      <div className="grid grid-cols-[repeat(auto-fill,minmax(18.5rem,1fr))] gap-4">
        <Loaded
          load={users}
          placeholder={[...Array(6).keys()].map((card) => (
            <Skeleton key={card} className="fade-in-late h-52" />
          ))}
          empty={
            <EmptyState
              icon="users"
              title="No staff yet"
              detail="Add the people who will be working this terminal."
              className="col-span-full"
            />
          }
        >
          {(list) =>
            list.map((user) => (
              <StaffCard
                key={user.id}
                user={user}
                isSelf={user.id === selfId}
                onManage={() => edit(user)}
              />
            ))
          }
        </Loaded>
      </div>
      <StaffEditor
        key={editorKey}
        open={editing !== null}
        user={edited === 'new' ? null : edited}
        branches={branches.data ?? []}
        onClose={closeEditor}
        onSaved={() => {
          closeEditor();
          void users.reload();
        }}
      />
    </Page>
  );
}

function StaffCard(props: { user: User; isSelf: boolean; onManage: () => void }) {
  const { user, isSelf, onManage } = props;
  const { name, role, active, hourlyRate, lastLoginAt } = user;
  return (
    <article
      aria-label={name}
      // Dimmed without opacity, which would take the text below the required contrast.
      className={cx(
        'flex flex-col gap-3.5 rounded-card border border-line p-4',
        active ? 'bg-surface shadow-card' : 'border-dashed text-muted grayscale',
      )}
    >
      <header className="flex flex-1 items-center gap-3">
        <Avatar name={name} src={user.photo} size={48} ring={isSelf} />
        <div className="min-w-0 flex-1">
          <h2 title={name} className="line-clamp-2 text-base leading-tight font-bold wrap-anywhere">
            {name}
          </h2>
          <p className="truncate text-sm text-muted">{roleLabel(role)}</p>
        </div>
        {isSelf ? <Badge>You</Badge> : <Badge tone="muted">{active ? role : 'Inactive'}</Badge>}
      </header>
      <div className="grid grid-cols-2 gap-2.5">
        <Stat inset label="Orders today" value={num(user.ordersToday)} />
        <Stat inset label="Last shift" value={lastLoginAt ? relative(lastLoginAt) : 'Never'} />
      </div>
      <footer className="flex items-center justify-between gap-3">
        {hourlyRate > 0 ? (
          <span className="font-semibold">{money(hourlyRate)}/hr</span>
        ) : (
          <span className="text-muted">Rate not set</span>
        )}
        <Button size="sm" icon="pencil" onClick={onManage}>
          Manage
        </Button>
      </footer>
    </article>
  );
}
