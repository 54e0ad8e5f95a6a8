// The one layout for the small HTML pages that a person opens in a browser.
import { esc } from '@shared/receipt/format';

export interface Page {
  title: string;
  text: string;
  /** A table of labels and values. */
  rows?: [string, string][];
  link?: { url: string; label: string };
  /**
   * Leaving it out, or passing 0, gives a page that does not reload. With 5 the browser loads the
   * page again after five seconds, and goes on doing so until a reply comes without it.
   */
  refreshSeconds?: number;
  /** Posts to `action`, by default the page's own URL. */
  form?: {
    action?: string;
    fields?: { name: string; label: string; type?: string }[];
    button: string;
  };
}

/**
 * The card's width includes its padding: 412px less 36px on either side leaves 340px for content.
 * On a 360px screen 92vw is the smaller value, about 331px.
 */
const STYLE = `
  body { font: 17px/1.5 system-ui, sans-serif; color: #13211a; background: #ecf2ed;
    display: grid; place-content: center; min-height: 100vh; margin: 0 }
  main { background: #fff; border-radius: 18px; padding: 36px; box-sizing: border-box;
    width: min(412px, 92vw); overflow-wrap: anywhere }
  h1 { font-size: 24px; margin: 0 0 8px }
  table { width: 100%; border-collapse: collapse }
  td { padding: 8px 0; border-top: 1px solid #c9d5cc }
  td + td { text-align: right; white-space: nowrap }
  a { color: #0f7a50 }
  label { display: block; margin-top: 16px; font-size: 14px }
  input, button { box-sizing: border-box; width: 100%; padding: 12px; font: inherit;
    border-radius: 12px; border: 1px solid #c9d5cc; margin-top: 4px }
  button { background: #0f7a50; color: #fff; border: 0; margin-top: 20px }`;

/**
 * Each field is required. The step lets a number field take 12.50 but not 12.505, and text fields
 * ignore it.
 */
function renderForm({ action, fields = [], button }: NonNullable<Page['form']>): string {
  // Browsers accept only whole numbers in a number field unless it has a step.
  const inputs = fields.map(
    ({ name, label, type = 'text' }) =>
      `<label>${esc(label)}<input name="${name}" type="${type}" step="0.01" required></label>`,
  );
  // Without an `action` attribute the browser posts to the address it is showing, query string
  // included.
  const target = action ? ` action="${esc(action)}"` : '';
  return `<form method="post"${target}>${inputs.join('')}<button>${esc(button)}</button></form>`;
}

const renderRow = (cells: string[]): string =>
  `<tr>${cells.map((cell) => `<td>${esc(cell)}</td>`).join('')}</tr>`;

export function renderPage({ title, text, rows, link, refreshSeconds, form }: Page): string {
  // The order here is the order on the page. Parts that were not given stay `undefined`, which
  // `join` turns into nothing, so they need no filtering. An empty `rows` array still yields an
  // empty table.
  const extras = [
    rows && `<table>${rows.map(renderRow).join('')}</table>`,
    link && `<p><a href="${esc(link.url)}">${esc(link.label)}</a></p>`,
    form && renderForm(form),
  ];
  const refresh = refreshSeconds ? `<meta http-equiv="refresh" content="${refreshSeconds}">` : '';
  return `<!doctype html><html lang="en"><meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">${refresh}
<title>${esc(title)}</title><style>${STYLE}</style>
<main><h1>${esc(title)}</h1><p>${esc(text)}</p>${extras.join('')}</main></html>`;
}
