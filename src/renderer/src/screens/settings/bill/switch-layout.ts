// Applies a built-in layout to a design without losing the shop's own wording.
import type { ReceiptTemplate } from '@shared/receipt/template';

export function switchLayout(design: ReceiptTemplate, layout: ReceiptTemplate): ReceiptTemplate {
  const { labels, footerNote, footerAddress, taxNumber } = design;
  const hasDefaultTitle = labels.title === (design.preset === 'slip' ? 'Receipt' : 'Invoice');
  return {
    ...layout,
    show: { ...layout.show, platformBranding: design.show.platformBranding ?? true },
    labels: { ...labels, title: hasDefaultTitle ? layout.labels.title : labels.title },
    footerNote,
    footerAddress,
    taxNumber,
  };
}
