// Asks for the owner's PIN before the till changes to another business.
import { isPin, pinDigits } from '@shared/pin';
import type { OwnerShop } from '@shared/routes/account';
import { useEffect, useState } from 'react';
import { useLastValue } from '../../state';
import { Button, Form, Input, Modal } from '../../ui';

export interface OwnerPinDialogProps {
  /** Each new request object clears the field. */
  request: { shop: OwnerShop; error: string | null } | null;
  busy: boolean;
  onClose: () => void;
  onSubmit: (shop: OwnerShop, pin: string) => void;
}

export function OwnerPinDialog({ request, busy, onClose, onSubmit }: OwnerPinDialogProps) {
  const [pin, setPin] = useState('');
  const [error, setError] = useState<string | null>(null);
  const name = useLastValue(request)?.shop.name;
  useEffect(() => {
    setPin('');
    setError(request?.error ?? null);
  }, [request]);

  return (
    <Modal
      open={request !== null}
      onClose={onClose}
      dismissible={!busy}
      size="sm"
      icon="lock"
      title={`Open ${name || 'this business'}`}
      subtitle="Enter the owner’s PIN to switch this till."
    >
      <Form
        noValidate
        className="flex flex-col gap-4"
        onSubmit={() => {
          if (request && isPin(pin) && !busy) onSubmit(request.shop, pin);
        }}
      >
        <Input
          label="Owner PIN"
          type="password"
          inputMode="numeric"
          autoComplete="off"
          data-autofocus
          value={pin}
          error={error}
          onChange={({ target }) => {
            setPin(pinDigits(target.value));
            setError(null);
          }}
        />
        <Button
          type="submit"
          variant="primary"
          size="lg"
          block
          loading={busy}
          disabled={!isPin(pin)}
        >
          Open business
        </Button>
        <p className="text-center text-xs text-muted">
          Or sign out and sign in to your Pelluvo account instead.
        </p>
      </Form>
    </Modal>
  );
}
