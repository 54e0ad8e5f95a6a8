// Saves a value as a JSON file in the Downloads folder.
import { toast } from '../../state';

const RELEASE_AFTER_MS = 1000;

export function downloadJson(fileName: string, value: unknown): void {
  const link = document.createElement('a');
  const json = JSON.stringify(value, null, 2);
  link.href = URL.createObjectURL(new Blob([json], { type: 'application/json' }));
  link.download = fileName;
  link.click();
  setTimeout(() => URL.revokeObjectURL(link.href), RELEASE_AFTER_MS);
  // The till's window has no download bar to show it.
  toast.success('Saved to your Downloads folder.', fileName);
}
