// The one layout for the small HTML pages that a person opens in a browser.

export interface Page {
  title: string;
  text: string;
  /** Posts back to the page's own URL. */
  form?: { fields?: { name: string; label: string; type?: string }[]; button: string };
}

export const escapeHtml = (value: string): string =>
  value.replace(/[&<>"']/g, (character) => `&#${character.charCodeAt(0)};`);

const STYLE = `
  body { font: 17px/1.5 system-ui, sans-serif; color: #13211a; background: #ecf2ed;
    display: grid; place-content: center; min-height: 100vh; margin: 0 }
  main { background: #fff; border-radius: 18px; padding: 36px; box-sizing: border-box;
    width: min(412px, 92vw); overflow-wrap: anywhere }
  h1 { font-size: 24px; margin: 0 0 8px }
  label { display: block; margin-top: 16px; font-size: 14px }
  input, button { box-sizing: border-box; width: 100%; padding: 12px; font: inherit;
    border-radius: 12px; border: 1px solid #c9d5cc; margin-top: 4px }
  button { background: #0f7a50; color: #fff; border: 0; margin-top: 20px }`;

function renderForm({ fields = [], button }: NonNullable<Page['form']>): string {
  const inputs = fields.map(
    ({ name, label, type = 'text' }) =>
      `<label>${escapeHtml(label)}<input name="${name}" type="${type}" required></label>`,
  );
  return `<form method="post">${inputs.join('')}<button>${escapeHtml(button)}</button></form>`;
}

export function renderPage({ title, text, form }: Page): string {
  return `<!doctype html><html lang="en"><meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${escapeHtml(title)}</title><style>${STYLE}</style>
<main><h1>${escapeHtml(title)}</h1><p>${escapeHtml(text)}</p>${form ? renderForm(form) : ''}</main></html>`;
}
