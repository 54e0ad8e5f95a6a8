// Reads and saves the shop's bill design.
import type { ReceiptTemplate } from '@shared/receipt/template';
import { DEFAULT_TEMPLATE, normalizeTemplate } from '@shared/receipt/template';
import { transaction } from '../../database/sql';
import { audit } from '../core/audit';
import { getSetting, setSettings, writeStored } from '../core/settings';
import { emitSignal } from '../core/signals';

export const DESIGN_PENDING_KEY = 'internal:billDesignPending';

export const getTemplate = (): ReceiptTemplate => normalizeTemplate(getSetting('receiptTemplate'));

/** Returns the request's design if it has one, otherwise the saved design. */
export const resolveTemplate = (requested: unknown): ReceiptTemplate =>
  requested ? normalizeTemplate(requested) : getTemplate();

/** Makes the next sync upload this till's design instead of downloading the server's. */
function markBillDesignChanged(): void {
  writeStored(DESIGN_PENDING_KEY, true);
  emitSignal('design:saved', null);
}

export function saveTemplate(design: unknown, userId: string | null): ReceiptTemplate {
  const template = normalizeTemplate(design);
  transaction(() => {
    setSettings({ receiptTemplate: template });
    markBillDesignChanged();
    const { preset, paper } = template;
    audit(userId, 'receipt.template_saved', 'settings', null, { preset, paper });
  });
  return getTemplate();
}

export const resetTemplate = (userId: string | null): ReceiptTemplate =>
  saveTemplate(DEFAULT_TEMPLATE, userId);
