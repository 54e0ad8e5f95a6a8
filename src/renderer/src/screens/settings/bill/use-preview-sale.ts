// The sale that the preview shows: an editable example, or the till's last sale.
import type { ReceiptData } from '@shared/receipt/data';
import { sampleReceipt } from '@shared/receipt/sample';
import { shopTexts } from '@shared/receipt/shop';
import { useState } from 'react';
import { api } from '../../../lib/api';
import { mediaUrl } from '../../../lib/platform';
import { useApp, useDraft, useLoad } from '../../../state';

/** The same details as the printed test bill. */
const {
  billTo: [customer = '', ...addressLines],
  orderNo,
  note,
} = sampleReceipt();
const EXAMPLE = { customer, address: addressLines.join('\n'), orderNo, note };

export type PreviewSale = ReturnType<typeof usePreviewSale>;

export function usePreviewSale() {
  const [source, setSource] = useState<'sample' | 'real'>('sample');
  const [orderDate] = useState(Date.now);
  const sample = useDraft(EXAMPLE);
  const settings = useApp((app) => app.settings);
  const latest = useLoad(api.print.latestOrderId, []);
  const realOrderId = latest.data ?? null;
  // The sale carries the logo inline, so a new logo needs a new copy.
  const { data: realData } = useLoad(
    () => api.print.receiptData(realOrderId ?? ''),
    [realOrderId, settings?.logoPath],
    {
      enabled: realOrderId !== null,
    },
  );

  function exampleSale(): ReceiptData {
    const { customer, address, orderNo, note } = sample.values;
    const party = [customer, ...address.split('\n')].map((line) => line.trim()).filter(Boolean);
    return sampleReceipt({
      shipTo: party,
      billTo: party,
      orderNo,
      orderDate,
      note,
      logo: mediaUrl(settings?.logoPath),
    });
  }

  const base = source === 'real' && realData ? realData : exampleSale();
  return {
    source,
    setSource,
    sample,
    hasNoSales: !latest.loading && realOrderId === null,
    /** The order that a test print uses; null prints the example. */
    orderId: source === 'real' ? realOrderId : null,
    data: { ...base, ...shopTexts(settings ?? {}) },
  };
}
