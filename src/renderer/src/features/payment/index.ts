// Taking payment for a ticket, and the parts that other screens take payments with.
export { AttemptNotice } from './AttemptNotice';
export { attach } from './bill';
export { CardStage } from './card/CardStage';
export { isLive, useTerminalStatus } from './card/use-terminal-status';
export { looksLikeBarcode } from './cash';
export { PaymentModal } from './PaymentModal';
export { attemptOn, useAttempt } from './recorder/attempts';
export { askToGiveBack } from './recorder/late';
export { type Recorded, takePayment, useRecorded } from './recorder/recorder';
export { assertPayable, orderTicket } from './recorder/ticket';
export { UnsettledPayments } from './UnsettledPayments';
export { firstCharacters, isUpiId, useChargesRupees, useUpiReadiness } from './upi/link';
export { UpiQr } from './upi/UpiQr';
