// A QR code on a white square, which phones can read in the dark theme too.
import { type ReactNode, useEffect, useState } from 'react';
import { Spinner } from './Button';

/** The square by itself, for a code that comes as a picture or for a hint in its place. */
export function QrFrame({ size, children }: { size: number; children: ReactNode }) {
  return (
    <div
      style={{ width: size, height: size }}
      className="relative grid shrink-0 place-items-center overflow-hidden rounded-card border border-line bg-paper p-2 text-center text-sm text-on-paper"
    >
      {children}
    </div>
  );
}

export interface QrCodeProps {
  text: string;
  /** Describes the code for screen readers. */
  label: string;
  size?: number;
  /** The colour of the dark modules, as "#rrggbb". */
  color?: string;
}

export function QrCode({ text, label, size = 240, color }: QrCodeProps) {
  const [drawn, setDrawn] = useState<{ text: string; image: string | null } | null>(null);
  useEffect(() => {
    let isCurrent = true;
    const options = { width: size * 2, margin: 1, color: { dark: color } };
    void import('qrcode')
      .then((qr) => qr.default.toDataURL(text, { ...options, errorCorrectionLevel: 'M' }))
      .catch((error: unknown) => console.error(error))
      .then((image) => isCurrent && setDrawn({ text, image: image ?? null }));
    return () => {
      isCurrent = false;
    };
  }, [text, size, color]);

  return (
    <QrFrame size={size}>
      {/* The previous code is never shown for a new text: it could ask for the wrong amount. */}
      {drawn?.text !== text ? (
        <Spinner size={24} />
      ) : drawn.image ? (
        <img src={drawn.image} alt={label} className="size-full min-h-0" />
      ) : (
        'The code could not be drawn.'
      )}
    </QrFrame>
  );
}
