// Adds products to the ticket with the camera.
import type { Product } from '@shared/routes/catalog';
import { api } from '../../lib/api';
import { toast } from '../../state';
import { BarcodeCameraModal } from './BarcodeCameraModal';

/** How the product was recognised. */
export type MatchMethod = 'barcode';

export interface ScannerModalProps {
  open: boolean;
  onClose: () => void;
  onPick: (product: Product, via: MatchMethod) => void;
}

export function ScannerModal({ open, onClose, onPick }: ScannerModalProps) {
  async function pick(code: string, signal: AbortSignal): Promise<boolean> {
    const product = await api.catalog.byBarcode(code);
    if (!product || signal.aborted) return false;
    onPick(product, 'barcode');
    toast.success(`Added ${product.name}`, 'Matched by barcode');
    return true;
  }
  return <BarcodeCameraModal open={open} onClose={onClose} onScan={pick} />;
}
