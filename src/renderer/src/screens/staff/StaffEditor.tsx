// The drawer that registers a staff account or changes one. Mount it afresh for each opening.
import type { Branch } from '@shared/routes/branches';
import type { User } from '@shared/routes/staff';
import { type ReactNode, useRef } from 'react';
import { api } from '../../lib/api';
import { dateTime } from '../../lib/format';
import { toast, useAction, useApp, useDraft } from '../../state';
import { Drawer, Form, FormButtons, Input, PhotoPicker, Select, SwitchRow } from '../../ui';
import { EMPTY_PIN, NewPinPad, pinReady } from './NewPinPad';
import { RemoveButtons } from './RemoveButtons';
import { RolePicker } from './RolePicker';
import { toForm, toInput, toPatch } from './staff-form';

/**
 * The values are what the draft's `ageGroup` holds; the labels are only for display.
 */
const AGE_GROUPS = [
  { value: 'under18', label: 'Under 18' },
  { value: '18-24', label: '18–24' },
  { value: '25-34', label: '25–34' },
  { value: '35-44', label: '35–44' },
  { value: '45-54', label: '45–54' },
  { value: '55-64', label: '55–64' },
  { value: '65plus', label: '65+' },
  { value: 'not_provided', label: 'Not provided' },
];

/**
 * The value, hours included, is what the draft holds, while the label is a shorter text. Rewording
 * a value would detach accounts that already store the old one: `including` would then list their
 * shift as an extra option under its raw text. A stored "Night", for example, is appended with
 * "Night" as its label.
 */
const SHIFTS = [
  { value: '', label: 'Unassigned' },
  { value: 'Morning Opening (06:00 – 14:00)', label: 'Morning opening' },
  { value: 'Afternoon (12:00 – 20:00)', label: 'Afternoon' },
  { value: 'Evening Close (16:00 – 00:00)', label: 'Evening close' },
  { value: 'Weekend', label: 'Weekend' },
  { value: 'Owner', label: 'Owner' },
];

/** Adds a stored value that the list lacks, which the select would otherwise show as its first. */
const including = (value: string, options: { value: string; label: string }[]) =>
  options.some((option) => option.value === value)
    ? options
    : [...options, { value, label: value }];

/**
 * Whether `user` is null decides between registering and changing an account: it selects the
 * request, the texts, the PIN switch and the remove buttons.
 */
interface StaffEditorProps {
  /** Null for a new account. */
  user: User | null;
  /**
   * Only handed on to the drawer. Nothing here clears the draft when it changes, which is why each
   * opening needs a fresh mount.
   */
  open: boolean;
  /**
   * Supplies the options of the branch select, and is also passed to `toForm` when the form values
   * are built.
   */
  branches: readonly Branch[];
  /**
   * Held back while a save is running if the drawer itself asks to close.
   */
  onClose: () => void;
  /** Called after a save, a deactivation or a deletion. */
  onSaved: () => void;
}

/**
 * The fields edit a draft that starts from the stored account, and nothing is sent until the
 * footer button runs `save`. Deactivating and deleting bypass the draft and act on the account at
 * once.
 */
export function StaffEditor({ user, open, branches, onClose, onSaved }: StaffEditorProps) {
  // Used to hide the remove buttons on one's own account, so that nobody deactivates or deletes
  // themselves from this drawer.
  const selfId = useApp((app) => app.user?.id);
  // The account as it was before editing. `toPatch` receives it beside the draft. The shift
  // options are also built from it rather than from the draft, so that an unlisted stored shift
  // can still be chosen again after another one has been picked.
  const stored = toForm(user, branches);
  // `field` supplies the props that bind an input to one key of the draft. `set` takes just the
  // keys to change, as the photo, role and PIN handlers do.
  const { values, set, field } = useDraft(stored);
  // Shared with the photo picker, which can leave the promise of a picture here while it is still
  // being prepared. As a ref, it is read when the save runs and needs no render to be current.
  const pendingPhoto = useRef<Promise<string>>(null);

  // Covers both registering and changing, and resolves to the saved account, which `onDone` uses
  // for its messages.
  const save = useAction(
    async () => {
      // Waits for a picture that is still being prepared. Its result must come from the promise,
      // because `values` belongs to the render in which the save began and would still hold the
      // previous photo. With nothing pending, awaiting null gives null and the draft's photo is
      // used. If the promise rejects, no request is sent.
      const form = { ...values, photo: (await pendingPhoto.current) ?? values.photo };
      return user
        ? api.staff.update(user.id, toPatch(form, stored))
        : api.staff.create(toInput(form));
    },
    {
      failure: 'Could not save this account.',
      // Runs after a successful save only, so a failure leaves the drawer open with its draft.
      onDone(saved) {
        if (user) toast.success(`${saved.name} updated.`);
        else
          toast.success(
            `${saved.name} can now sign in.`,
            'They will need their PIN at the terminal.',
          );
        // Reads the signed-in user now instead of relying on `selfId` from an earlier render,
        // since the request took time. Someone who edits their own account gets the saved details
        // in the app state at once; saving a colleague leaves that state alone.
        const { user: self, patchUser } = useApp.getState();
        if (self?.id === saved.id) patchUser(saved);
        onSaved();
      },
    },
  );

  // A null PIN in the draft doesn't block saving. Once the pad is shown, the save button stays
  // disabled until both entries match at full length, and switching the pad off sets the PIN back
  // to null. The name is checked on the click instead, so that a blank one, or one of spaces only,
  // gets a message. The form is inert during a save, so the draft can't drift from what is being
  // sent.
  return (
    <Drawer
      open={open}
      // A refused save needs what was typed.
      onClose={() => !save.busy && onClose()}
      width={920}
      icon="users"
      title={user?.name ?? 'Register new staff member'}
      subtitle={
        user
          ? 'Update the account and terminal permissions'
          : 'Provision a fast-login account for this terminal'
      }
      footer={
        <>
          {user && user.id !== selfId && <RemoveButtons user={user} onRemoved={onSaved} />}
          <span className="flex-1" />
          <FormButtons
            onCancel={onClose}
            disabled={values.pin !== null && !pinReady(values.pin)}
            loading={save.busy}
            onClick={() => (values.name.trim() ? save.run() : toast.error('Enter a name.'))}
          >
            {user ? 'Save changes' : 'Create staff & authorise PIN'}
          </FormButtons>
        </>
      }
    >
      {/* Two columns keep the pad in view, as it takes every digit typed outside a field. */}
      <Form
        inert={save.busy}
        className="grid gap-x-8 gap-y-6 *:flex *:min-w-0 *:flex-col *:gap-6 min-[56rem]:grid-cols-[1fr_20rem]"
      >
        <div>
          <Section number={1} title="Personal profile">
            <PhotoPicker
              label="Profile picture"
              size={80}
              prefix={user?.id ?? 'staff'}
              hint="Shown on the sign-in screen and beside every receipt they ring up. Pictures over 200 KB are compressed automatically."
              value={values.photo}
              pending={pendingPhoto}
              onChange={(photo) => set({ photo })}
            />
            <Input
              label="Full legal name"
              autoComplete="off"
              data-autofocus={user ? undefined : true}
              {...field('name')}
            />
            <div className="grid grid-cols-2 gap-3">
              {stored.role !== 'owner' && (
                <Select
                  label="Branch"
                  options={including(
                    values.branch,
                    branches.map(({ id, name }) => ({ value: id, label: name })),
                  )}
                  {...field('branch')}
                />
              )}
              <Select label="Age group (optional)" options={AGE_GROUPS} {...field('ageGroup')} />
              <Input
                label="Email"
                type="email"
                autoComplete="username"
                className="col-start-1"
                placeholder={user ? 'unchanged' : 'name@example.com'}
                {...field('email')}
              />
              <Input
                label="Mobile"
                type="tel"
                autoComplete="off"
                placeholder="+1 555 000 0000"
                {...field('phone')}
              />
            </div>
          </Section>
          <Section
            number={2}
            title="Role & station access"
            hint="Determines what the terminal will let them do"
          >
            <RolePicker role={values.role} onChange={(role) => set({ role })} />
          </Section>
        </div>
        <div>
          <Section
            number={3}
            title="Quick passcode & credentials"
            hint="Stored hashed — never in plain text"
          >
            {user && (
              <SwitchRow
                label="Set a new terminal PIN"
                hint="Leave off to keep their existing PIN unchanged."
                checked={values.pin !== null}
                onChange={(isOn) => set({ pin: isOn ? EMPTY_PIN : null })}
              />
            )}
            {values.pin && <NewPinPad entry={values.pin} onChange={(pin) => set({ pin })} />}
            <Input
              label="Portal password (optional)"
              type="password"
              autoComplete="off"
              icon="key"
              hint="Lets them sign in with email and password when the PIN pad is locked out."
              {...field('password')}
            />
          </Section>
          <Section number={4} title="Shift & pay">
            <div className="grid grid-cols-[3fr_2fr] gap-3">
              <Select
                label="Primary shift"
                options={including(stored.shift, SHIFTS)}
                {...field('shift')}
              />
              <Input
                label="Hourly base rate"
                type="number"
                min={0}
                step={0.01}
                {...field('rate')}
              />
            </div>
          </Section>
          {user && (
            <p className="text-xs leading-relaxed text-muted">
              Account created {dateTime(user.createdAt)}. Last sign-in{' '}
              {user.lastLoginAt ? dateTime(user.lastLoginAt) : 'never'}. Five wrong PIN attempts
              lock this account for five minutes.
            </p>
          )}
        </div>
      </Form>
    </Drawer>
  );
}

/**
 * Lays out one numbered block of the form. The number is only shown, not computed, so adding or
 * moving a section means renumbering the others by hand. Without a hint, the header holds just the
 * number and the title.
 */
function Section(props: { number: number; title: string; hint?: string; children: ReactNode }) {
  return (
    <section className="flex flex-col gap-3">
      <header className="flex flex-wrap items-center gap-x-2.5 gap-y-1">
        <span className="grid size-6 place-items-center rounded-full bg-brand text-xs font-bold text-on-brand">
          {props.number}
        </span>
        <h3 className="mr-auto font-bold">{props.title}</h3>
        {props.hint && <p className="text-xs text-muted">{props.hint}</p>}
      </header>
      {props.children}
    </section>
  );
}
