// Services of the window's host: opening links, picking files and addressing pictures.

interface DesktopHost {
  openExternal(url: string): unknown;
}

/** Some hosts offer more than the request channel. */
function desktop(): DesktopHost | null {
  return (globalThis as { desktop?: DesktopHost }).desktop ?? null;
}

/** Whether the till can install its own updates on this host. */
export const canUpdateApp = (): boolean => ['win32', 'android'].includes(window.api.platform);

const LOCAL_HOSTS = ['localhost', '127.0.0.1'];

export async function openExternal(address: string): Promise<true> {
  const url = new URL(address);
  const local = url.protocol === 'http:' && LOCAL_HOSTS.includes(url.hostname);
  if (url.protocol !== 'https:' && !local) {
    throw new Error('Refusing to open a link that is not HTTPS.');
  }
  const host = desktop();
  if (host) {
    await host.openExternal(url.href);
    return true;
  }
  // With "noopener", `open` returns null even on success, which would trigger the fallback below.
  const opened = window.open(url.href, '_blank');
  if (opened) opened.opener = null;
  else window.location.assign(url.href);
  return true;
}

export interface FileChoice {
  /** MIME types and extensions, as in the `accept` attribute. */
  accept?: string;
  multiple?: boolean;
  directory?: boolean;
}

/** Resolves to the chosen files, or an empty list if cancelled. */
export function pickFiles({ accept, multiple, directory }: FileChoice = {}): Promise<File[]> {
  const input = document.createElement('input');
  input.type = 'file';
  input.hidden = true;
  input.accept = accept ?? '';
  input.multiple = Boolean(multiple || directory);
  input.webkitdirectory = Boolean(directory);
  return new Promise((resolve) => {
    const settle = () => {
      resolve([...(input.files ?? [])]);
      input.remove();
    };
    input.addEventListener('change', settle);
    input.addEventListener('cancel', settle);
    document.body.append(input);
    input.click();
  });
}

export function readAsDataUrl(file: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(new Error('That file could not be read.'));
    reader.readAsDataURL(file);
  });
}

/** Returns the URL of a stored picture or document. */
export function mediaUrl(path: string | null | undefined): string | null {
  if (!path) return null;
  const base = window.api.mediaBase || 'media://local/';
  if (['data:', 'blob:', 'media://', base].some((start) => path.startsWith(start))) return path;
  const name = path.replaceAll('\\', '/').split('/').at(-1);
  return name ? base + encodeURIComponent(name) : null;
}
