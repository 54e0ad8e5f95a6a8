// The QR code of a payment to the shop's own UPI ID.
import { currencyCode } from '../../../lib/format';
import { useApp } from '../../../state';
import { cx, Icon, QrCode, QrFrame } from '../../../ui';
import { isUpiId, upiLink, useUpiReadiness } from './link';

export interface UpiQrProps {
  /**
   * No code is drawn unless this is above zero.
   */
  amount: number;
  note?: string;
  /**
   * Width in pixels. Below 200 the UPI ID under the code is set in smaller type.
   */
  size?: number;
  /** Previews this UPI ID instead of the saved one, whatever the shop's currency. */
  vpa?: string;
  /** The payee's name, instead of the saved one. */
  name?: string;
}

/**
 * Serves both the payment stage, which uses the saved ID, and a preview of an ID passed as `vpa`.
 * Only the first depends on `useUpiReadiness`.
 */
export function UpiQr({ amount, note, size = 240, vpa, name }: UpiQrProps) {
  const settings = useApp((app) => app.settings);
  const readiness = useUpiReadiness();
  // `??` falls back only when `vpa` is missing, so an emptied preview field doesn't bring the
  // saved ID back.
  const upiId = vpa ?? settings?.upiId ?? '';

  // A preview skips this check; otherwise an ID could not be tried before it is saved.
  if (vpa === undefined && !readiness.ok) {
    const needsSetup = readiness.reason === 'setup';
    return (
      <div
        style={{ maxWidth: size + 60 }}
        className="flex flex-col items-center gap-1.5 rounded-card border border-dashed border-line p-4 text-center"
      >
        <Icon name="qr" size={28} className="text-muted" />
        <p className="text-sm font-semibold text-ink">
          {needsSetup ? 'UPI is not set up on this till' : 'UPI only takes Indian rupees'}
        </p>
        <p className="text-xs text-muted">
          {needsSetup ? (
            <>
              A manager adds the shop's UPI ID in <b>Settings → Payments</b>.
            </>
          ) : (
            `This till charges in ${currencyCode()}. Switch the shop's currency to INR to take UPI.`
          )}
        </p>
      </div>
    );
  }
  // An ID that `isUpiId` rejects gets the placeholder instead of a code, yet is still printed
  // below, so that a typing mistake can be seen.
  return (
    <div style={{ width: size }} className="flex shrink-0 flex-col items-center gap-1.5">
      {isUpiId(upiId) && amount > 0 ? (
        <QrCode
          text={upiLink(upiId, name ?? settings?.upiName ?? '', amount, note)}
          label="UPI payment QR code"
          size={size}
        />
      ) : (
        <QrFrame size={size}>Enter a UPI ID to see the code.</QrFrame>
      )}
      {upiId && (
        <b className={cx('text-center wrap-anywhere text-ink', size < 200 ? 'text-xs' : 'text-sm')}>
          {upiId}
        </b>
      )}
    </div>
  );
}
