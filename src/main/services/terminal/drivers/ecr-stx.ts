// The classic ECR protocol: pipe-delimited ASCII in STX/ETX frames, each followed by an LRC byte.
import { isAmount } from '@shared/money';
import type { SaleResult } from '@shared/routes/terminal';
import {
  awaitReply,
  CANCELLED_AT_TERMINAL,
  type Driver,
  fromMinor,
  isRepeated,
  maskPan,
  notApproved,
  PRESENT_CARD,
  PROBE_TIMEOUT_MS,
  sendingText,
  toMinor,
} from './driver';

const STX = 0x02;
const ETX = 0x03;
const ACK = 0x06;

const FINAL = /^(APPROVED|DECLINED|CANCELLED|ERROR)\|/i;
const PROGRESS = /^(PROMPT|STATUS|WAIT)\|/i;

const lrcOf = (bytes: Buffer): number => bytes.reduce((lrc, byte) => lrc ^ byte, 0);

function frame(...fields: (string | number)[]): Buffer {
  // A separator or control byte inside a field would start another field or another command.
  const payload = fields.map((field) => String(field).replace(/[^ -~]|\|/g, '_')).join('|');
  const body = Buffer.from([...Buffer.from(payload, 'ascii'), ETX]);
  return Buffer.from([STX, ...body, lrcOf(body)]);
}

/** The payloads of the complete frames whose LRC is right. */
function payloadsIn(received: Buffer): string[] {
  const payloads: string[] = [];
  let start = received.indexOf(STX);
  while (start >= 0) {
    const end = received.indexOf(ETX, start);
    if (end < 0 || end + 1 >= received.length) break;
    // Line noise can hold an STX of its own, which must not swallow the frame that follows it.
    const body = received.subarray(received.lastIndexOf(STX, end) + 1, end + 1);
    const isValid = lrcOf(body) === received[end + 1];
    if (isValid) payloads.push(body.toString('ascii', 0, body.length - 1));
    // After a broken frame, the byte in the LRC's place may be the next frame's STX.
    start = received.indexOf(STX, isValid ? end + 2 : end + 1);
  }
  return payloads;
}

function resultOf(raw: string, requested: number): SaleResult {
  const [verb = '', second, third, scheme, pan, terminalRef] = raw.split('|');
  if (verb.toUpperCase() === 'CANCELLED') {
    return notApproved('cancelled', second || CANCELLED_AT_TERMINAL, raw);
  }
  if (verb.toUpperCase() !== 'APPROVED') {
    return notApproved('declined', third || second || 'Declined by the terminal.', raw);
  }
  const minor = Number(second);
  return {
    approved: true,
    phase: 'approved',
    amount: isAmount(minor) && minor > 0 ? fromMinor(minor) : requested,
    tip: 0,
    message: 'Approved',
    authCode: third || null,
    cardScheme: scheme || null,
    maskedPan: maskPan(pan),
    terminalRef: terminalRef || null,
    raw,
  };
}

export const ecrStxDriver: Driver = {
  probe: (transport) =>
    awaitReply(transport, frame('STATUS'), (received) => payloadsIn(received)[0], PROBE_TIMEOUT_MS),

  async sale(transport, sale, report) {
    const { amount, currencyNumeric, reference, timeoutMs } = sale;
    let isAcknowledged = false;
    let examined = 0;
    function read(received: Buffer): SaleResult | undefined {
      if (!isAcknowledged && received.includes(ACK)) {
        isAcknowledged = true;
        report('present_card', PRESENT_CARD);
      }
      for (const payload of payloadsIn(received).slice(examined)) {
        examined++;
        if (FINAL.test(payload)) {
          const result = resultOf(payload, amount);
          if (!isRepeated(result, sale)) return result;
        } else if (PROGRESS.test(payload)) {
          report('present_card', payload.split('|')[1] ?? '');
        }
      }
      return undefined;
    }
    report('sending', sendingText(amount));
    const request = frame('SALE', toMinor(amount), currencyNumeric, reference);
    const result = await awaitReply(transport, request, read, timeoutMs);
    if (result.approved) report('approved', 'Approved');
    return result;
  },

  async cancel(transport) {
    if (transport.isOpen) await transport.write(frame('CANCEL'));
  },
};
