// The shop's one bill design.

import type { ReceiptTemplate } from '@shared/receipt/template';
import { DEFAULT_TEMPLATE, normalizeTemplate } from '@shared/receipt/template';
import { transaction } from '../../database/sql';
import { audit } from '../core/audit';
import { getSetting, setSettings, writeStored } from '../core/settings';
import { emitSignal } from '../core/signals';

export const getTemplate = (): ReceiptTemplate => normalizeTemplate(getSetting('receiptTemplate'));

/** The design that a request brings along, or else the saved one. */
export const designOf = (given: unknown): ReceiptTemplate =>
  given ? normalizeTemplate(given) : getTemplate();

/** At the next exchange with the vendor server this till's design is the one to keep. */
function markBillDesignChanged(): void {
  writeStored('internal:billDesignPending', true);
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
