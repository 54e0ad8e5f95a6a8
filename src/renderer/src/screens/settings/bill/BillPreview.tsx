// Shows a bill's page in a sandboxed frame, scaled to fit its box.
import latin400 from '@fontsource/roboto/files/roboto-latin-400-normal.woff2';
import latin700 from '@fontsource/roboto/files/roboto-latin-700-normal.woff2';
import ext400 from '@fontsource/roboto/files/roboto-latin-ext-400-normal.woff2';
import ext700 from '@fontsource/roboto/files/roboto-latin-ext-700-normal.woff2';
import { MM_TO_PX } from '@shared/paper';
import { receiptFontCss } from '@shared/receipt/fonts';
import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';

const BILL_FONTS = receiptFontCss({ latin400, latin700, ext400, ext700 });

/**
 * The frame loads this page once, and each bill is then written into it. Loading every bill as a
 * new page would fetch the fonts and the logo again, so the paper would blink at each keystroke.
 */
const BLANK_PAGE = `<!doctype html><style>${BILL_FONTS}</style><style id="design"></style>`;

const BOX_PADDING_PX = 12;
const MIN_HEIGHT_PX = 240;

/** Returns the first block that changed, unless the change restyles the whole bill. */
function writeBill(page: Document, html: string): Element | undefined {
  const bill = new DOMParser().parseFromString(html, 'text/html');
  const css = bill.querySelector('style')?.textContent ?? '';
  const style = page.getElementById('design');
  const oldBlocks = [...page.body.children];
  page.body.replaceChildren(...bill.body.childNodes);
  if (style?.textContent === css) {
    return [...page.body.children].find((block, i) => !block.isEqualNode(oldBlocks[i] ?? null));
  }
  style?.replaceChildren(css);
}

/** Scrolls only the box. `scrollIntoView` would move the controls too in a narrow window. */
function reveal(block: Element, box: HTMLElement, scale: number): void {
  const { top, bottom } = block.getBoundingClientRect();
  const toShowBottom = bottom * scale + 3 * BOX_PADDING_PX - box.clientHeight;
  const toShowTop = top * scale - BOX_PADDING_PX;
  box.scrollTo({ top: Math.min(toShowTop, Math.max(toShowBottom, box.scrollTop)) });
}

/** Calls `onResize` now and whenever the element's size changes. Returns the clean-up function. */
function watchSize(element: Element, onResize: () => void): () => void {
  const observer = new ResizeObserver(onResize);
  observer.observe(element);
  return () => observer.disconnect();
}

export interface BillPreviewProps {
  html: string;
  widthMm: number;
  /** 1 is the paper's real size, or the box's width if that is smaller. */
  zoom: number;
}

export function BillPreview({ html, widthMm, zoom }: BillPreviewProps) {
  const box = useRef<HTMLDivElement>(null);
  const [page, setPage] = useState<Document | null>(null);
  const [boxWidth, setBoxWidth] = useState(0);
  const [height, setHeight] = useState(600);

  const width = widthMm * MM_TO_PX;
  const fit = Math.min(1, Math.max(0, boxWidth - 2 * BOX_PADDING_PX) / width);
  const scale = fit * zoom;

  // The bill is often taller than its box, and a line being edited should be in view.
  const showChange = useEffectEvent((block: Element) => {
    if (box.current) reveal(block, box.current, scale);
  });
  useLayoutEffect(() => {
    const changed = page && writeBill(page, html);
    if (changed) showChange(changed);
  }, [page, html]);

  useEffect(() => {
    if (!page) return;
    // The body's height, because the root element is never shorter than the frame itself.
    return watchSize(page.body, () =>
      setHeight(Math.max(MIN_HEIGHT_PX, page.body.scrollHeight + 8)),
    );
  }, [page]);

  useEffect(() => {
    const element = box.current;
    if (element) return watchSize(element, () => setBoxWidth(element.clientWidth));
  }, []);

  return (
    <div
      ref={box}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: the keyboard must be able to scroll it.
      tabIndex={0}
      style={{ padding: BOX_PADDING_PX }}
      className="min-h-0 flex-1 overflow-auto bg-ink/8 -outline-offset-2 outline-brand focus-visible:outline-2 [scrollbar-gutter:stable] max-lg:max-h-[calc(100vh-220px)]"
    >
      <div
        style={{ width: width * scale, height: height * scale }}
        className="mx-auto overflow-hidden rounded-md bg-paper shadow-pop"
      >
        {/* `inert` keeps the browser's own menu and shortcuts from working inside the frame. */}
        <iframe
          inert
          title="Bill preview"
          sandbox="allow-same-origin"
          scrolling="no"
          srcDoc={BLANK_PAGE}
          onLoad={({ currentTarget }) => setPage(currentTarget.contentDocument)}
          style={{ width, height, scale }}
          className="origin-top-left"
        />
      </div>
    </div>
  );
}
