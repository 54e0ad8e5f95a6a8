// Shown when the modal opens on a ticket whose last payment has not ended yet.
import { useEffect } from 'react';
import { toast } from '../../state';
import { AttemptStatus } from './AttemptNotice';
import type { StageProps } from './parts';
import { useAttempt } from './recorder/attempts';
import { isOnScreen } from './recorder/recorder';

export function UnsettledStage({ ticket: { orderId }, onBack }: StageProps) {
  const attempt = useAttempt(orderId);
  // A recorded payment leads to the done stage, so this one ended without money.
  useEffect(() => {
    if (attempt || !isOnScreen(orderId)) return;
    toast.warn('The earlier payment was not completed.', 'The bill is still to be paid.');
    onBack();
  }, [attempt, orderId, onBack]);
  return attempt ? <AttemptStatus attempt={attempt} /> : null;
}
