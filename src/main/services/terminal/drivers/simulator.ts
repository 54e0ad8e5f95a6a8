// A terminal without hardware, for rehearsal: amounts ending in .13 decline, and .99 time out.
import { randomInt } from 'node:crypto';
import type { SaleResult } from '@shared/routes/terminal';
import {
  notApproved,
  PRESENT_CARD,
  type Report,
  type SaleRequest,
  sendingText,
  toMinor,
} from './driver';

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

export async function simulateSale(
  { amount, reference }: SaleRequest,
  report: Report,
): Promise<SaleResult> {
  const cents = toMinor(amount) % 100;
  report('sending', sendingText(amount));
  await pause(600);
  report('present_card', PRESENT_CARD);
  await pause(1800);
  if (cents === 99) {
    report('timeout', 'The customer did not present a card');
    return notApproved('timeout', 'The customer did not present a card in time.');
  }
  report('authorising', 'Authorising with the bank…');
  await pause(1400);
  if (cents === 13) {
    report('declined', 'Declined by the issuer');
    const message = 'Declined by the issuer (insufficient funds).';
    return notApproved('declined', message, 'SIM|DECLINED|51');
  }
  report('approved', 'Approved');
  return {
    approved: true,
    phase: 'approved',
    amount,
    tip: 0,
    message: 'Approved',
    authCode: String(randomInt(100_000, 1_000_000)),
    cardScheme: 'VISA',
    maskedPan: '**** **** **** 4242',
    terminalRef: `SIM-${reference}`,
    raw: 'SIM|APPROVED',
  };
}
