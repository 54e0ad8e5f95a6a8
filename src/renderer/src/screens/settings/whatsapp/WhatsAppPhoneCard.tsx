// The shop's WhatsApp phone: linking it, its state, and the bills recently handed to it.
import type {
  RecentWhatsAppJob,
  WhatsAppJobStatus,
  WhatsAppPhoneStatus,
} from '@shared/routes/whatsapp';
import { useNavigate } from 'react-router';
import { canShareOnThisPhone, JobRow } from '../../../features/sharing';
import { api } from '../../../lib/api';
import { relative } from '../../../lib/format';
import { confirm, toast, useAction, useApp, useLoad } from '../../../state';
import {
  Badge,
  type BadgeTone,
  Button,
  Icon,
  Notice,
  rememberPlace,
  SettingsCard,
  Subsection,
  SwitchRow,
} from '../../../ui';

/**
 * A status or bill that changes on the phone can take up to 15 seconds to show here, unless an
 * action on this card refreshes sooner.
 */
const POLL_MS = 15_000;
/**
 * The card keeps the first eight jobs in the order the call returns them, so that order decides
 * which ones are shown.
 */
const MAX_JOBS = 8;
const SENDER_PAGE = '/whatsapp-sender';

/**
 * The Record type makes the compiler ask for an entry when a status is added to the shared type.
 * It can't check what arrives at run time, so RecentBills has its own fallback.
 */
const WHATSAPP_JOB_STATUS: Record<WhatsAppJobStatus, { label: string; tone: BadgeTone }> = {
  queued: { label: 'Waiting for the phone', tone: 'warn' },
  opened: { label: 'Opened in WhatsApp', tone: 'success' },
  failed: { label: 'Not sent', tone: 'danger' },
  cancelled: { label: 'Cancelled', tone: 'muted' },
};

/**
 * Both requests start together, and the load fails if either one does, so the phone's state and
 * its bills are replaced as a pair.
 */
async function loadRelay() {
  const [status, jobs] = await Promise.all([api.whatsapp.status(), api.whatsapp.recent()]);
  return { status, jobs };
}

/**
 * The device is tested before the role. An owner at a computer is therefore sent to the Android
 * phone, and only someone already on a phone that can share is told whether they may link it.
 */
function linkingHelp(isOwner: boolean): string {
  if (!canShareOnThisPhone()) {
    return "On the shop's Android phone, open Pelluvo, sign in as the owner and choose Settings → WhatsApp → Make this the WhatsApp phone.";
  }
  return isOwner
    ? "Make this phone the shop's WhatsApp phone. WhatsApp or WhatsApp Business must be installed and signed in with the shop's number."
    : 'Ask the owner to sign in on this phone to link it.';
}

/**
 * One polled load feeds the badge, the phone's summary and the list of bills. Until it first
 * succeeds, status and jobs are undefined, and the card reads like one with no phone linked.
 */
export function WhatsAppPhoneCard() {
  const navigate = useNavigate();
  const isOwner = useApp((app) => app.user?.role === 'owner');
  // Only a stored 0 means off. Settings that aren't loaded, or that lack the value, count as on.
  const isAutomatic = useApp((app) => app.settings?.whatsappAutoSend !== 0);
  const relay = useLoad(loadRelay, [], { pollMs: POLL_MS });
  const { status, jobs } = relay.data ?? {};

  // The place is remembered before the request, because the user can walk to another screen while
  // it runs. The answer goes to onDone, which opens the sender page only if they stayed.
  async function linkPhone(): Promise<boolean> {
    const isStillHere = rememberPlace();
    await api.whatsapp.link();
    return isStillHere();
  }
  const link = useAction(linkPhone, {
    failure: 'Could not link this phone.',
    onDone: (isStillHere) => {
      toast.success(
        "This phone is now the shop's WhatsApp phone.",
        'Keep the WhatsApp phone screen open, and paid bills will arrive here to send.',
      );
      if (isStillHere) navigate(SENDER_PAGE);
    },
  });
  // Both change the phone's count of waiting bills as well as the list.
  const unlink = useAction(() => api.whatsapp.unlink(), { onDone: relay.refresh });
  // The refresh afterwards updates the list at once instead of at the next poll.
  const cancel = useAction((id: string) => api.whatsapp.cancel(id), { onDone: relay.refresh });
  // The switch keeps no state of its own. It writes 1 or 0 through the store and shows what the
  // store holds.
  const setAutomatic = useAction((isOn: boolean) =>
    useApp.getState().patchSettings({ whatsappAutoSend: isOn ? 1 : 0 }),
  );

  // An empty device name falls back to "this phone", so the question still reads as a sentence.
  async function confirmUnlink() {
    const isConfirmed = await confirm({
      title: `Stop using ${status?.deviceName || 'this phone'}?`,
      message: 'Tills stop handing bills to it. Bills still waiting are not sent.',
      confirmLabel: 'Unlink phone',
    });
    if (isConfirmed) await unlink.run();
  }

  // The button for linking depends on thisDevice and not on linked. An owner on a second phone
  // therefore sees it beside the summary of the phone that is linked now, and can move the role
  // over without unlinking first.
  return (
    <SettingsCard
      wide
      icon="smartphone"
      title="The shop's WhatsApp phone"
      description="Link one phone running Pelluvo for Android, with the shop's WhatsApp on it. Every till then hands it paid bills, and it opens WhatsApp on the customer's chat with the invoice PDF attached and your message written. Someone taps Send. It is your own WhatsApp sending, so it is free and reaches any number."
      aside={
        status?.linked && (
          <Badge tone={status.online ? 'brand' : 'muted'}>
            {status.online ? 'Online' : 'Offline'}
          </Badge>
        )
      }
    >
      {relay.error && <Notice tone="warn">{relay.error}</Notice>}
      {status?.linked ? (
        <div className="flex flex-wrap items-center gap-3 rounded-field border border-line bg-raised px-3.5 py-3">
          <PhoneSummary status={status} />
          {isOwner && (
            <Button size="sm" loading={unlink.busy} onClick={confirmUnlink}>
              Unlink
            </Button>
          )}
          {status.thisDevice && (
            <Button size="sm" variant="primary" onClick={() => navigate(SENDER_PAGE)}>
              Open
            </Button>
          )}
        </div>
      ) : (
        <Notice tone="muted">{linkingHelp(isOwner)}</Notice>
      )}
      {isOwner && canShareOnThisPhone() && !status?.thisDevice && (
        <Button
          variant="primary"
          icon="chat"
          className="self-end"
          loading={link.busy}
          onClick={() => link.run()}
        >
          Make this the WhatsApp phone
        </Button>
      )}
      <SwitchRow
        label="Send paid bills automatically"
        hint="When a bill is paid on this till and the customer's number is known, it goes straight to the WhatsApp phone."
        checked={isAutomatic}
        onChange={setAutomatic.run}
      />
      {jobs && jobs.length > 0 && (
        <RecentBills jobs={jobs.slice(0, MAX_JOBS)} onCancel={cancel.run} />
      )}
    </SettingsCard>
  );
}

/**
 * The parent renders this only for a linked phone. One that has never reported has no lastSeen and
 * reads "Not seen yet", and a queue of 0 is left out: with 3 queued the line ends in "· 3
 * waiting".
 */
function PhoneSummary({ status }: { status: WhatsAppPhoneStatus }) {
  const { deviceName, thisDevice, lastSeen, queued } = status;
  return (
    <>
      <Icon name="chat" size={20} className="text-brand-ink" />
      <div className="min-w-0 flex-[1_1_10rem]">
        <p className="text-sm font-semibold wrap-anywhere">
          {deviceName}
          {thisDevice && ' (this phone)'}
        </p>
        <p className="text-xs text-muted">
          {lastSeen ? `Last seen ${relative(lastSeen)}` : 'Not seen yet'}
          {queued > 0 && ` · ${queued} waiting`}
        </p>
      </div>
    </>
  );
}

/**
 * Only a queued bill can be cancelled, so the button goes away once a load brings another status.
 * A status missing from the table is shown by its raw name in a muted badge, where a plain lookup
 * would throw on destructuring.
 */
function RecentBills({
  jobs,
  onCancel,
}: {
  jobs: RecentWhatsAppJob[];
  onCancel: (id: string) => void;
}) {
  return (
    <Subsection title="Recent bills">
      <ul className="-my-2 divide-y divide-line">
        {jobs.map(({ id, orderNo, phone, createdAt, status }) => {
          // A newer server may know more statuses.
          const { label, tone } = WHATSAPP_JOB_STATUS[status] ?? { label: status, tone: 'muted' };
          return (
            <JobRow key={id} orderNo={orderNo} phone={phone} at={createdAt}>
              {status === 'queued' && (
                <Button size="sm" variant="plain" onClick={() => onCancel(id)}>
                  Cancel
                </Button>
              )}
              <Badge tone={tone}>{label}</Badge>
            </JobRow>
          );
        })}
      </ul>
    </Subsection>
  );
}
