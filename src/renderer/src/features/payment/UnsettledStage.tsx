// Shown when the modal opens on a ticket whose last payment has not ended yet.
import { useEffect } from 'react';
import { AttemptNotice } from './AttemptNotice';
import { type StageProps, Waiting } from './parts';
import { needsCashier, useAttempt } from './recorder/attempts';

export function UnsettledStage({ ticket, onBack }: StageProps) {
  const attempt = useAttempt(ticket.orderId);
  // A recorded payment leads to the done stage, so this one ended without money.
  useEffect(() => {
    if (!attempt) onBack();
  }, [attempt, onBack]);
  if (attempt && needsCashier(attempt)) return <AttemptNotice attempt={attempt} />;
  return <Waiting>Finishing the payment that was already started…</Waiting>;
}
