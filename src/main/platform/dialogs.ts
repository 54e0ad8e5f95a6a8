// File dialogs over the till's window.
import type { FileFilter } from '@shared/routes/sys';
import { shellOptions } from './app';
import type { Session } from './connection';
import { showSystemDialog } from './system-dialogs';
import type { TillWindow } from './window';

interface RemoteValue {
  result: { value?: unknown; objectId?: string };
}

interface ChosenFile {
  path: string;
  /** The path starting at the chosen folder's name; empty when files were chosen. */
  relativePath: string;
}

/**
 * Opens the browser's file chooser from an isolated world that the page's scripts can't reach.
 * Pages never see file paths, so they are read through the DevTools protocol.
 */
async function openBrowserChooser(
  session: Session,
  attributes: Record<string, string>,
): Promise<ChosenFile[]> {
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
  const files: ChosenFile[] = [];
  for (let index = 0; index < Number(count.value); index++) {
    const { result: file } = await session.send<RemoteValue>('Runtime.evaluate', {
      contextId,
      expression: `chosen[${index}]`,
    });
    const { path } = await session.send<{ path: string }>('DOM.getFileInfo', {
      objectId: file.objectId,
    });
    const { result: relativePath } = await session.send<RemoteValue>('Runtime.evaluate', {
      contextId,
      expression: `chosen[${index}].webkitRelativePath`,
    });
    files.push({ path, relativePath: String(relativePath.value) });
  }
  return files;
}

const requireSession = (window: TillWindow | null): Session => {
  if (!window?.isOpen) throw new Error('Open the window first: a dialog needs one to stand over.');
  return window.session;
};

/** Returns the chosen paths; empty when cancelled. */
export async function pickFiles(options: {
  filters: FileFilter[];
  multiple?: boolean;
  window: TillWindow | null;
}): Promise<string[]> {
  const accept = options.filters
    .flatMap(({ extensions }) => extensions.map((extension) => `.${extension}`))
    .join(',');
  const files = await openBrowserChooser(requireSession(options.window), {
    ...(accept && { accept }),
    ...(options.multiple && { multiple: '' }),
  });
  return files.map(({ path }) => path);
}

/**
 * Returns the chosen folder, or null when cancelled. The browser's chooser warns about "uploading"
 * every file, so it is only the fallback when there is no screen or dialog program.
 */
export async function pickFolder(options: {
  title: string;
  window: TillWindow | null;
}): Promise<string | null> {
  if (!shellOptions().headless) {
    const path = await showSystemDialog({ kind: 'folder', title: options.title });
    if (path !== undefined) return path;
  }
  const [first] = await openBrowserChooser(requireSession(options.window), { webkitdirectory: '' });
  return first
    ? first.path.slice(0, -first.relativePath.length) + first.relativePath.split(/[\\/]/)[0]
    : null;
}

/** Returns the path to write to, or null when cancelled. */
export async function saveFile(options: {
  defaultPath: string;
  window: TillWindow | null;
}): Promise<string | null> {
  const path = await showSystemDialog({ kind: 'save', path: options.defaultPath });
  if (path !== undefined) return path;
  throw new Error('This computer has no dialog for saving files: install "zenity" or "kdialog".');
}
