// File dialogs over the till's window.
import type { FileFilter } from '@shared/routes/sys';
import { shellOptions } from './app';
import type { Session } from './connection';
import { askSystem } from './system-dialogs';
import type { TillWindow } from './window';

interface RemoteValue {
  result: { value?: unknown; objectId?: string };
}

interface Chosen {
  path: string;
  /** From the chosen folder's own name on; empty when files were chosen. */
  inFolder: string;
}

/**
 * The browser's own chooser, opened from a world of its own that the page's scripts can't reach.
 * The browser tells pages no paths; it tells them to us.
 */
async function choose(session: Session, attributes: Record<string, string>): Promise<Chosen[]> {
  const { frameTree } = await session.send<{ frameTree: { frame: { id: string } } }>(
    'Page.getFrameTree',
  );
  const { executionContextId: contextId } = await session.send<{ executionContextId: number }>(
    'Page.createIsolatedWorld',
    { frameId: frameTree.frame.id, worldName: 'dialogs' },
  );
  const { result: count } = await session.send<RemoteValue>('Runtime.evaluate', {
    contextId,
    awaitPromise: true,
    userGesture: true,
    expression: `new Promise((resolve) => {
      const input = Object.assign(document.createElement('input'), { type: 'file' });
      for (const [name, value] of Object.entries(${JSON.stringify(attributes)})) {
        input.setAttribute(name, value);
      }
      const done = () => { globalThis.chosen = [...input.files]; resolve(chosen.length); };
      input.addEventListener('change', done);
      input.addEventListener('cancel', done);
      input.click();
    })`,
  });
  const files: Chosen[] = [];
  for (let index = 0; index < Number(count.value); index++) {
    const { result: file } = await session.send<RemoteValue>('Runtime.evaluate', {
      contextId,
      expression: `chosen[${index}]`,
    });
    const { path } = await session.send<{ path: string }>('DOM.getFileInfo', {
      objectId: file.objectId,
    });
    const { result: inFolder } = await session.send<RemoteValue>('Runtime.evaluate', {
      contextId,
      expression: `chosen[${index}].webkitRelativePath`,
    });
    files.push({ path, inFolder: String(inFolder.value) });
  }
  return files;
}

const requireWindow = (window: TillWindow | null): Session => {
  if (!window?.isOpen) throw new Error('Open the window first: a dialog needs one to stand over.');
  return window.session;
};

/** The chosen files' paths; none when cancelled. */
export async function pickFiles(options: {
  filters: FileFilter[];
  multiple?: boolean;
  window: TillWindow | null;
}): Promise<string[]> {
  const accept = options.filters
    .flatMap(({ extensions }) => extensions.map((extension) => `.${extension}`))
    .join(',');
  const files = await choose(requireWindow(options.window), {
    ...(accept && { accept }),
    ...(options.multiple && { multiple: '' }),
  });
  return files.map(({ path }) => path);
}

/**
 * The chosen folder's path, or null when cancelled. The browser's chooser would speak of "uploading"
 * every file in the folder, so it stands in only where there is no dialog program or no screen.
 */
export async function pickFolder(options: {
  title: string;
  window: TillWindow | null;
}): Promise<string | null> {
  if (!shellOptions().headless) {
    const answer = await askSystem({ kind: 'folder', title: options.title });
    if (answer !== undefined) return answer;
  }
  const [first] = await choose(requireWindow(options.window), { webkitdirectory: '' });
  return first
    ? first.path.slice(0, -first.inFolder.length) + first.inFolder.split(/[\\/]/)[0]
    : null;
}

/** The path to write to, or null when cancelled. */
export async function saveFile(options: {
  defaultPath: string;
  window: TillWindow | null;
}): Promise<string | null> {
  const answer = await askSystem({ kind: 'save', path: options.defaultPath });
  if (answer !== undefined) return answer;
  throw new Error('This computer has no dialog for saving files: install "zenity" or "kdialog".');
}
