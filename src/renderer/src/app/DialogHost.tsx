// Renders the dialogs opened by `confirm` and `requestOverride`.

import { useDialogs, useLastValue } from '../state/dialogs';
import { Button, FormButtons, Modal } from '../ui';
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
  const { title, message, confirmLabel = 'Confirm', tone, other, answer } = request;
  return (
    <Modal
      open={open !== null}
      onClose={() => answer(false)}
      size={other ? 'md' : 'sm'}
      title={title}
      tone={tone}
      icon={tone === 'danger' ? 'warning' : 'info'}
      footer={
        <>
          <FormButtons
            onCancel={() => answer(false)}
            variant={tone === 'danger' ? 'danger' : 'primary'}
            data-autofocus={other ? undefined : true}
            onClick={() => answer(true)}
          >
            {confirmLabel}
          </FormButtons>
          {other && (
            <Button
              variant="primary"
              data-autofocus
              onClick={() => {
                other.choose();
                answer(true);
              }}
            >
              {other.label}
            </Button>
          )}
        </>
      }
    >
      <p className="leading-relaxed text-pretty text-muted">{message}</p>
    </Modal>
  );
}
