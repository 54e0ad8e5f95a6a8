// Keeps Arabic and Hebrew names in line with what stands beside them: without isolation, "Ali · 27 Dec"
// in such letters shows the 27 on the wrong side. It is done where text is drawn, so that nothing
// invisible gets into what is stored, compared, printed or sent.

const ISOLATE = '\u2068';
const END = '\u2069';
const LETTERS = '\\u0590-\\u08ff\\ufb1d-\\ufdff\\ufe70-\\ufefc';
/** What may stand within a name: none of the marks that join it to other facts. */
const GAP = `[^${LETTERS}A-Za-z\\d·×→–+,;:()\\n]*`;
/** A name may contain a number, as in "juice 500 ml", but the groups of a phone number are apart. */
const NAMES = new RegExp(`[${LETTERS}](?:${GAP}(?:\\d+(?:\\.\\d+)?${GAP})?[${LETTERS}])*`, 'g');

function isolate(text: Node): void {
  if (!(text instanceof Text)) return;
  // A text area's text is its value.
  if (text.data.includes(ISOLATE) || text.parentNode instanceof HTMLTextAreaElement) return;
  const isolated = text.data.replace(NAMES, `${ISOLATE}$&${END}`);
  if (isolated !== text.data) text.data = isolated;
}

function isolateWithin(node: Node): void {
  isolate(node);
  const texts = document.createTreeWalker(node, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) isolate(texts.currentNode);
}

function copyWithoutMarks(event: ClipboardEvent): void {
  const selected = String(getSelection());
  if (!selected.includes(ISOLATE)) return;
  event.clipboardData?.setData('text/plain', selected.replace(/[\u2068\u2069]/g, ''));
  event.preventDefault();
}

/** Watches the page, and isolates names before they are first painted. */
export function isolateNames(): void {
  new MutationObserver((changes) => {
    for (const { target, addedNodes } of changes) {
      isolate(target);
      addedNodes.forEach(isolateWithin);
    }
  }).observe(document.body, { childList: true, characterData: true, subtree: true });
  document.addEventListener('copy', copyWithoutMarks);
}
