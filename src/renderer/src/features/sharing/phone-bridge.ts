// The Android host's share bridge, which opens WhatsApp with a file attached.
import { parseJson, recordOf, trimmed } from '@shared/values';

interface ShareBridge {
  /** Takes and returns JSON text. */
  call(name: string, payload: string): string;
}

function getBridge(): ShareBridge | null {
  const bridge = (globalThis as { OrvaneNative?: ShareBridge }).OrvaneNative;
  return typeof bridge?.call === 'function' ? bridge : null;
}

export const canShareOnThisPhone = (): boolean => getBridge() !== null;

/** Opens WhatsApp on the chat with `phone`, with the PDF attached. Throws when it can't. */
export function shareOnThisPhone(pdfPath: string | null, phone: string, text: string): string {
  const bridge = getBridge();
  if (!bridge) throw new Error('Attaching the PDF works in Pelluvo for Android on the shop phone.');
  const payload = JSON.stringify({ p: pdfPath ?? '', phone, text });
  const parsed = parseJson(bridge.call('app.shareWhatsApp', payload));
  const response = recordOf(parsed);
  if (response.ok !== true) throw new Error(trimmed(response.e) || 'Could not open WhatsApp.');
  return String(response.v ?? '');
}
