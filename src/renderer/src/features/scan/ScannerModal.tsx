// Adds products to the ticket with the camera: by barcode on a phone, also by sight elsewhere.
import { api } from '../../lib/api';
import { toast } from '../../state';
import { BarcodeCameraModal } from './BarcodeCameraModal';
import type { ScannerModalProps } from './use-scanner';
import { VisualScannerModal } from './VisualScannerModal';

export function ScannerModal(props: ScannerModalProps) {
  const { open, onClose, onPick } = props;
  if (window.api.platform !== 'android') return <VisualScannerModal {...props} />;

  async function pick(code: string, signal: AbortSignal): Promise<boolean> {
    const product = await api.catalog.byBarcode(code);
    if (!product || signal.aborted) return false;
    onPick(product, 'barcode');
    // The register refuses an unavailable product and says why.
    if (!product.unavailable) toast.success(`Added ${product.name}`, 'Matched by barcode');
    return true;
  }
  return <BarcodeCameraModal open={open} onClose={onClose} onScan={pick} />;
}
