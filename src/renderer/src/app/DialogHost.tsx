// Renders the dialogs opened by `confirm` and `requestOverride`.

import { useDialogs, useLastValue } from '../state/dialogs';
import { FormButtons, Modal } from '../ui';
import { OverridePrompt } from './OverridePrompt';

export function DialogHost() {
  return (
    <>
      <ConfirmDialog />
      <OverridePrompt />
    </>
  );
}

function ConfirmDialog() {
  const open = useDialogs((dialogs) => dialogs.confirm);
  const request = useLastValue(open);
  if (!request) return null;
  const { title, message, confirmLabel = 'Confirm', tone, answer } = request;
  return (
    <Modal
      open={open !== null}
      onClose={() => answer(false)}
      size="sm"
      title={title}
      tone={tone}
      icon={tone === 'danger' ? 'warning' : 'info'}
      footer={
        <FormButtons
          onCancel={() => answer(false)}
          variant={tone === 'danger' ? 'danger' : 'primary'}
          data-autofocus
          onClick={() => answer(true)}
        >
          {confirmLabel}
        </FormButtons>
      }
    >
      <p className="leading-relaxed text-pretty text-muted">{message}</p>
    </Modal>
  );
}
