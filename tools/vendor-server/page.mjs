// The small pages on which a person approves a sign-in.

const escapes = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' };
const safe = (value) => String(value).replace(/[&<>"]/g, (sign) => escapes[sign]);

const STYLE = `
  body { font: 17px/1.5 system-ui, sans-serif; color: #13211a; background: #ecf2ed;
    display: grid; place-content: center; min-height: 100vh; margin: 0 }
  main { background: #fff; border-radius: 18px; padding: 36px; width: 340px }
  h1 { font-size: 24px; margin: 0 0 8px }
  label { display: block; margin-top: 16px; font-size: 14px }
  input, button { box-sizing: border-box; width: 100%; padding: 12px; font: inherit;
    border-radius: 12px; border: 1px solid #c9d5cc; margin-top: 4px }
  button { background: #0f7a50; color: #fff; border: 0; margin-top: 20px }`;

/**
 * @param {string} title
 * @param {string} words
 * @param {{ name: string, label: string, type?: string }[]} [fields]
 * @param {string} [button] Sends the form back to the page's own address.
 */
export function page(title, words, fields = [], button = '') {
  const inputs = fields.map(
    ({ name, label, type = 'text' }) =>
      `<label>${safe(label)}<input name="${name}" type="${type}" required></label>`,
  );
  const form =
    button && `<form method="post">${inputs.join('')}<button>${safe(button)}</button></form>`;
  return `<!doctype html><html lang="en"><meta charset="utf-8"><title>${safe(title)}</title>
<style>${STYLE}</style><main><h1>${safe(title)}</h1><p>${safe(words)}</p>${form}</main></html>`;
}
