// The dialog that offers to e-mail a quotation after its PDF has been saved.
import type { EstimateInput } from '@shared/routes/print';
import { useLastValue } from '../../state';
import { Button, Modal } from '../../ui';
import { EmailInvoice } from './EmailInvoice';

export interface EmailQuotationProps {
  /** null closes the dialog. */
  estimate: EstimateInput | null;
  onClose: () => void;
}

export function EmailQuotation({ estimate, onClose }: EmailQuotationProps) {
  const shown = useLastValue(estimate);
  return (
    <Modal
      open={estimate !== null}
      onClose={onClose}
      size="lg"
      icon="mail"
      title="Email quotation"
      subtitle="PDF downloaded. You can also send it to your customer."
      footer={
        <>
          <p className="flex-1 text-xs text-muted">
            Sent addresses are saved for this shop. Type two letters next time to see suggestions.
          </p>
          <Button onClick={onClose}>Done</Button>
        </>
      }
    >
      {shown && <EmailInvoice estimate={shown} />}
    </Modal>
  );
}
