// The bill design tab: the design's controls beside a live preview of the bill.
import { normalizeTemplate, type ReceiptTemplate } from '@shared/receipt/template';
import { isRecord } from '@shared/values';
import { useRef, useState } from 'react';
import { api } from '../../../lib/api';
import { toast, useAction, useLoad } from '../../../state';
import {
  Badge,
  Button,
  Card,
  cx,
  ErrorBoundary,
  Icon,
  LoadFailed,
  SkeletonRows,
} from '../../../ui';
import { printTestBill } from '../print-test-bill';
import { PANELS, type PanelId } from './design-options';
import { PaperPanel } from './PaperPanel';
import { PreviewCard } from './PreviewCard';
import { BlocksPanel, SamplePanel, WordingPanel } from './panels';
import { useDesign } from './use-design';
import { usePreviewSale } from './use-preview-sale';

/**
 * Reads the saved bill design, refuses anything that is not a record, and opens the editor only
 * once a design has been read. The editor keeps a working copy through `useDesign`, which the
 * panels change and the preview redraws from, while saving and undoing act on that copy. The
 * sample sale is held beside it and shared by the sample panel, the preview and the test print, so
 * all of them show the same bill.
 */
async function loadDesign(): Promise<ReceiptTemplate> {
  const saved = await api.print.template();
  if (!isRecord(saved)) throw new Error('The stored design is damaged.');
  return normalizeTemplate(saved);
}

/** Never falls back to the built-in design: saving that would replace the shop's on all its tills. */
export function BillDesigner() {
  // An error thrown by `loadDesign`, whether from the request or from the damaged-design check,
  // arrives here as `error` and leads to the retry screen.
  const { data: saved, error, loading, reload } = useLoad(loadDesign, []);
  // Tested first, so the editor and any unsaved work in it stay on screen as long as there is
  // data. With neither data nor an error the load is still under way, and placeholder rows are
  // shown.
  if (saved) return <Designer initial={saved} />;
  if (error === null) return <SkeletonRows count={3} rowClassName="h-32" />;
  return (
    <LoadFailed
      title="The saved bill design could not be read."
      error={error}
      loading={loading}
      onRetry={reload}
    />
  );
}

function Designer({ initial }: { initial: ReceiptTemplate }) {
  // `initial` is the design as loaded; `template` is the working copy. `isChanged` drives the
  // badge and enables Undo and Save, so neither can be pressed when there is nothing to undo or
  // save.
  const { template, setTemplate, isChanged, save, undo, restore } = useDesign(initial);
  const sale = usePreviewSale();
  // Also the key of the panel's container, so switching mounts a new error boundary and a panel
  // that failed does not leave its error over the next one.
  const [panel, setPanel] = useState<PanelId>('paper');
  // The scrolling element on wide windows. `openPanel` reads its position and moves it, so the ref
  // must stay on the element that has the overflow.
  const controls = useRef<HTMLDivElement>(null);
  const intro = useRef<HTMLElement>(null);
  // Prints the working copy, so changes can be tried on paper before they are saved.
  const test = useAction(() => printTestBill(template, sale.orderId), {
    failure: 'Could not print.',
    onDone: () => toast.success('Test bill sent to the printer.'),
  });

  // The panel buttons are sticky below the intro, so they sit at the top once the intro has
  // scrolled away. Scrolling to the intro's height shows the start of the new panel with the
  // buttons still in place.
  function openPanel(id: PanelId) {
    setPanel(id);
    // Back to the start of the panel, without moving the panel buttons from under the finger.
    const top = Math.min(controls.current?.scrollTop ?? 0, intro.current?.offsetHeight ?? 0);
    // Takes the smaller of the two, so it never scrolls down: with an intro 90 px high, a position
    // of 400 goes back to 90, while one of 30 stays at 30.
    controls.current?.scrollTo({ top });
  }

  // Shared by the three panels that edit the design. The sample panel gets `sale` instead, since
  // it changes what the bill is drawn with and not the design.
  const design = { template, onChange: setTemplate };
  return (
    // On a wide window only the controls scroll, so the bill and the buttons stay in view.
    <div className="grid grid-cols-1 gap-4 lg:min-h-0 lg:flex-1 lg:grid-cols-[minmax(0,1fr)_min(38%,520px)] lg:grid-rows-1">
      <div className="@container flex min-h-0 flex-col gap-3 low:gap-2">
        <div ref={controls} className="min-h-0 flex-1 scroll-pt-20 rounded-card lg:overflow-y-auto">
          <header
            ref={intro}
            className="rounded-t-card border border-b-0 border-line bg-surface px-5 pt-4 pb-1.5 low:pt-3"
          >
            <div className="flex items-center justify-between gap-3">
              <h2 className="text-base font-bold">Bill design</h2>
              {isChanged ? (
                <Badge tone="warn">Unsaved changes</Badge>
              ) : (
                <Badge icon="check">Saved</Badge>
              )}
            </div>
            <p className="text-sm leading-snug text-muted">
              Change anything on the left — the paper on the right is the real thing, redrawn as you
              type.
            </p>
          </header>
          <PanelBar current={panel} onOpen={openPanel} />
          <div key={panel} className="fade-in mt-3 flex flex-col gap-3">
            <ErrorBoundary>
              {panel === 'paper' && <PaperPanel {...design} />}
              {panel === 'blocks' && <BlocksPanel {...design} />}
              {panel === 'wording' && <WordingPanel {...design} />}
              {panel === 'sample' && <SamplePanel sale={sale} />}
            </ErrorBoundary>
          </div>
        </div>
        <Card
          padded={false}
          data-avoid-toasts
          className="flex flex-wrap justify-end gap-2 p-2.5 @max-2xl:gap-1.5 @max-2xl:p-2 @max-2xl:*:gap-1.5 @max-2xl:*:px-2.5"
        >
          <Button variant="plain" className="mr-auto text-danger!" onClick={restore}>
            Restore original
          </Button>
          <Button icon="undo" disabled={!isChanged} onClick={undo}>
            Undo changes
          </Button>
          <Button icon="print" loading={test.busy} onClick={test.run}>
            Print a test
          </Button>
          <Button
            variant="primary"
            icon="save"
            loading={save.busy}
            disabled={!isChanged}
            onClick={save.run}
          >
            Save design
          </Button>
        </Card>
      </div>
      <PreviewCard template={template} data={sale.data} />
    </div>
  );
}

/**
 * Has to stay inside the scrolling element, right after the intro: `sticky` holds it at the top
 * there, and `openPanel` counts on the intro being all that lies above it.
 */
function PanelBar({ current, onOpen }: { current: PanelId; onOpen: (id: PanelId) => void }) {
  return (
    <div className="sticky top-0 z-10 flex flex-wrap gap-1 rounded-b-card border border-t-0 border-line bg-surface p-1.5 shadow-card">
      {PANELS.map(({ id, label, icon }) => (
        <button
          key={id}
          type="button"
          aria-pressed={id === current}
          onClick={() => onOpen(id)}
          className={cx(
            'control press flex h-11 grow items-center justify-center gap-1.5 px-2 rounded-field text-sm font-semibold whitespace-nowrap',
            id === current
              ? 'bg-brand-soft text-brand-ink'
              : 'text-muted hover:bg-raised hover:text-ink',
          )}
        >
          <Icon name={icon} size={15} />
          {label}
        </button>
      ))}
    </div>
  );
}
