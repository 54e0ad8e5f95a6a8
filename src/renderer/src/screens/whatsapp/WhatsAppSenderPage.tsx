// The page that stays open on the shop's phone and passes the tills' bills to WhatsApp.
import { type ReactNode, useEffect, useState } from 'react';
import { useNavigate } from 'react-router';
import { useStore } from 'zustand';
import { canShareOnThisPhone, JobRow } from '../../features/sharing';
import { Badge, Button, Card, EmptyState, Notice, Page, SettingsCard, SwitchRow } from '../../ui';
import { createSender, type SenderResult, type SenderState } from './sender';
import { useWakeLock } from './use-wake-lock';

export function WhatsAppSenderPage() {
  if (canShareOnThisPhone()) return <Sender />;
  return (
    <Frame>
      <Card>
        <EmptyState
          icon="smartphone"
          title="This screen runs on the shop's Android phone."
          detail="Open Pelluvo for Android on the phone with the shop's WhatsApp, and link it in Settings → WhatsApp."
        />
      </Card>
    </Frame>
  );
}

function Frame({ deviceName, children }: { deviceName?: string | null; children: ReactNode }) {
  return (
    <Page
      eyebrow="WhatsApp"
      title="The shop's WhatsApp phone"
      subtitle={deviceName || 'Pelluvo for Android'}
    >
      <div className="flex w-full max-w-2xl flex-col gap-4">{children}</div>
    </Page>
  );
}

function headline({ isPaused, job }: SenderState): string {
  if (isPaused) return 'Paused';
  return job ? `Opening WhatsApp for bill ${job.orderNo}` : 'Waiting for paid bills';
}

function detail({ isPaused, job, waiting }: SenderState): string {
  if (job) return `To +${job.phone}. Tap Send in WhatsApp, then come back here.`;
  if (isPaused) return 'Bills wait here until you resume.';
  if (waiting > 1) return `${waiting} bills waiting.`;
  return 'Keep this screen open. Each paid bill opens WhatsApp with its invoice attached.';
}

function Sender() {
  const navigate = useNavigate();
  const [sender] = useState(createSender);
  const state = useStore(sender.store);
  const { status, isPaused, problem, notice, results } = state;
  useEffect(sender.start, []);
  useWakeLock(!isPaused);

  if (status && !status.thisDevice) {
    const linkedPhone = status.linked ? `${status.deviceName} is. ` : '';
    return (
      <Frame deviceName={status.deviceName}>
        <Card>
          <EmptyState
            icon="smartphone"
            title="This phone is not the shop's WhatsApp phone."
            detail={`${linkedPhone}The owner can make this phone the WhatsApp phone in Settings → WhatsApp.`}
            action={
              <Button onClick={() => navigate('/settings/whatsapp')}>Open WhatsApp settings</Button>
            }
          />
        </Card>
      </Frame>
    );
  }
  return (
    <Frame deviceName={status?.deviceName}>
      <SettingsCard icon="chat" title={headline(state)} description={detail(state)}>
        <SwitchRow
          label="Sending"
          hint="Turn off to pause; bills wait until it is back on."
          checked={!isPaused}
          onChange={sender.setSending}
        />
        {problem && <Notice tone="warn">{problem}</Notice>}
        {notice && <Notice tone="muted">{notice}</Notice>}
      </SettingsCard>
      <Results results={results} />
    </Frame>
  );
}

function Results({ results }: { results: SenderResult[] }) {
  const lastFailure = results.find(({ ok }) => !ok);
  return (
    <SettingsCard title="Sent from this phone">
      {results.length === 0 ? (
        <p className="text-sm text-muted">Nothing yet.</p>
      ) : (
        <ul className="-my-2 divide-y divide-line">
          {results.map(({ id, orderNo, phone, at, ok, note }) => (
            <JobRow key={id} orderNo={orderNo} phone={phone} at={at}>
              <Badge tone={ok ? 'success' : 'danger'}>{ok ? note : 'Not sent'}</Badge>
            </JobRow>
          ))}
        </ul>
      )}
      {lastFailure && <p className="text-xs text-danger">Last problem: {lastFailure.note}</p>}
    </SettingsCard>
  );
}
