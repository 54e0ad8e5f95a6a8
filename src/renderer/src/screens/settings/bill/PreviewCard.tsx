// The card around the live preview, with its zoom buttons.
import { clamp } from '@shared/numbers';
import type { ReceiptData } from '@shared/receipt/data';
import { renderReceipt } from '@shared/receipt/render';
import { paperWidthMm, type ReceiptTemplate } from '@shared/receipt/template';
import { useState } from 'react';
import { Badge, ErrorBoundary, IconButton } from '../../../ui';
import { BillPreview } from './BillPreview';

/**
 * The buttons move by 10 from a start of 100, so six presses in either direction land exactly on a
 * limit.
 */
const MIN_ZOOM_PERCENT = 40;
const MAX_ZOOM_PERCENT = 160;

interface BillProps {
  template: ReceiptTemplate;
  data: ReceiptData;
}

/**
 * The zoom is kept here, above the error boundary, so it doesn't depend on the bill rendering
 * successfully.
 */
export function PreviewCard(bill: BillProps) {
  const [percent, setPercent] = useState(100);
  // Works from the latest state, so quick presses add up. At 160, another +10 gives 170 and is cut
  // back to 160.
  const zoomBy = (step: number) =>
    setPercent((now) => clamp(now + step, MIN_ZOOM_PERCENT, MAX_ZOOM_PERCENT));
  return (
    <section
      aria-label="Live preview"
      className="flex min-h-0 min-w-0 flex-col overflow-hidden rounded-card border border-line bg-surface shadow-card"
    >
      <header className="flex items-center gap-2 border-b border-line py-2 pr-2.5 pl-4">
        <h2 className="font-bold whitespace-nowrap">Live preview</h2>
        <Badge tone="muted">{paperWidthMm(bill.template)} mm</Badge>
        <IconButton
          icon="minus"
          size="sm"
          label="Zoom out"
          className="ml-auto"
          onClick={() => zoomBy(-10)}
        />
        <output className="w-9 text-center text-xs font-semibold">{percent}%</output>
        <IconButton icon="plus" size="sm" label="Zoom in" onClick={() => zoomBy(10)} />
      </header>
      <ErrorBoundary>
        <RenderedBill {...bill} zoom={percent / 100} />
      </ErrorBoundary>
    </section>
  );
}

/** Renders inside the boundary, so a malformed sale can't take the unsaved design down with it. */
function RenderedBill({ template, data, zoom }: BillProps & { zoom: number }) {
  // `renderReceipt` has to be called in this component, since a boundary doesn't catch errors from
  // the component that renders it. A zoom step runs it again, but `BillPreview` compares the text
  // and rewrites the page only if it differs.
  return (
    <BillPreview
      html={renderReceipt(template, data)}
      widthMm={paperWidthMm(template)}
      zoom={zoom}
    />
  );
}
