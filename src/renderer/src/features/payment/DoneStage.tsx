// The last stage of a payment: the change due, the receipt and the next sale.

import { BALANCE_TOLERANCE } from '@shared/money';
import { motion } from 'motion/react';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { money } from '../../lib/format';
import { Button, type ButtonProps, cx, Icon, isField, springSnappy } from '../../ui';
import { EmailInvoice, WhatsAppInvoice } from '../sharing';
import { changeOf } from './bill';
import { Amount, GiveBackPanel } from './parts';
import { printAgain, savePdf } from './receipt';
import type { Outcome } from './state';
import { useNextScan } from './use-next-scan';

export interface DoneStageProps {
  outcome: Outcome;
  seat: number | null;
  onClose: () => void;
}

export function DoneStage({ outcome, seat, onClose }: DoneStageProps) {
  const { order, balanceDue, change, onCredit } = outcome;
  const stage = useRef<HTMLDivElement>(null);
  const settled = onCredit || balanceDue <= BALANCE_TOLERANCE;
  useNextScan(stage, onClose);
  const print = () => printAgain(order, seat);

  return (
    // Sharing stands beside the change due, so that it never pushes the main button out of view.
    <div ref={stage} className="flex items-center gap-7 narrow:flex-col narrow:items-stretch">
      <div className="flex min-w-0 flex-1 flex-col items-center gap-5 pt-1 text-center flat:gap-3">
        {onCredit ? (
          <OnCredit outcome={outcome} />
        ) : (
          <>
            <StatusIcon settled={settled} />
            <div>
              <h3 className="text-2xl font-bold text-ink">
                {settled ? 'Paid in full' : 'Partial payment recorded'}
              </h3>
              <p className="mt-1 text-base text-muted">
                {settled ? (
                  `Receipt ${order.orderNo}`
                ) : (
                  <>
                    <b className="text-warn">{money(balanceDue)}</b> still to collect on{' '}
                    {order.orderNo}
                  </>
                )}
              </p>
            </div>
            {change > 0 && (
              <motion.div
                initial={{ opacity: 0, y: 8 }}
                animate={{ opacity: 1, y: 0 }}
                transition={{ delay: 0.12 }}
                className="w-full max-w-lg"
              >
                <GiveBackPanel label="Change due" rows={changeOf(outcome)} />
              </motion.div>
            )}
          </>
        )}
        <div className="grid w-full max-w-lg grid-cols-2 gap-2.5">
          <TaskButton icon="print" className={cx(onCredit && 'col-span-2')} run={print}>
            {onCredit ? 'Print again' : 'Print receipt'}
          </TaskButton>
          {!onCredit && (
            <TaskButton icon="download" run={() => savePdf(order)}>
              Save PDF
            </TaskButton>
          )}
          <ContinueButton onClick={onClose}>
            {settled ? 'Start the next sale' : 'Back to the ticket'}
          </ContinueButton>
        </div>
      </div>
      {settled && (
        <div className="flex w-92 flex-col gap-3 narrow:w-auto">
          <EmailInvoice orderId={order.id} initialTo={order.emailedTo} onLeave={onClose} />
          <WhatsAppInvoice orderId={order.id} auto />
        </div>
      )}
    </div>
  );
}

function StatusIcon({ settled }: { settled: boolean }) {
  return (
    <motion.span
      initial={{ scale: 0.4, opacity: 0 }}
      animate={{ scale: 1, opacity: 1 }}
      transition={springSnappy}
      className={cx(
        'grid size-16 place-items-center rounded-full',
        settled ? 'bg-brand text-on-brand' : 'bg-warn-soft text-warn',
      )}
    >
      <Icon name={settled ? 'check' : 'split'} size={32} strokeWidth={2.4} />
    </motion.span>
  );
}

function OnCredit({ outcome: { order, balanceDue } }: { outcome: Outcome }) {
  return (
    <>
      <span className="grid size-16 place-items-center rounded-full bg-warn-soft text-warn">
        <Icon name="clock" size={32} strokeWidth={2.2} />
      </span>
      <div>
        <h3 className="text-2xl font-bold text-ink">On pay later</h3>
        <p className="mt-1 text-base text-muted">
          {order.customerName} owes <b className="text-warn">{money(balanceDue)}</b> on{' '}
          {order.orderNo}
        </p>
      </div>
      <dl className="grid w-full max-w-lg grid-cols-3 gap-2.5">
        <MiniStat label="Bill" value={order.total} />
        <MiniStat label="Paid now" value={order.paid} tone="text-brand-ink" />
        <MiniStat label="Balance" value={balanceDue} tone="text-warn" />
      </dl>
      <p className="max-w-lg leading-relaxed text-balance text-muted">
        The bill is printing with the balance on it. Find it again under <b>Pay later</b> by name,
        phone or bill number when they come back to pay.
      </p>
    </>
  );
}

function MiniStat({
  label,
  value,
  tone = 'text-ink',
}: {
  label: string;
  value: number;
  tone?: string;
}) {
  return (
    <div className="min-w-0 rounded-card border border-line bg-raised px-3 py-3.5">
      <dt className="text-xs text-muted">{label}</dt>
      <dd className={tone}>
        <Amount value={value} size={24} />
      </dd>
    </div>
  );
}

/** A button that shows a spinner while its task runs. */
function TaskButton({ run, ...rest }: ButtonProps & { run: () => Promise<void> }) {
  const [waiting, setWaiting] = useState(false);
  return (
    <Button
      {...rest}
      loading={waiting}
      onClick={async () => {
        setWaiting(true);
        await run();
        setWaiting(false);
      }}
    />
  );
}

/** Delays the focus, so that a double Enter doesn't dismiss the change due. */
const FOCUS_DELAY_MS = 500;

function ContinueButton({ onClick, children }: { onClick: () => void; children: ReactNode }) {
  const button = useRef<HTMLButtonElement>(null);
  useEffect(() => {
    const timer = setTimeout(() => {
      if (!isField(document.activeElement)) button.current?.focus();
    }, FOCUS_DELAY_MS);
    return () => clearTimeout(timer);
  }, []);
  return (
    <Button
      ref={button}
      variant="primary"
      size="lg"
      iconRight="arrowRight"
      className="col-span-2"
      onClick={onClick}
    >
      {children}
    </Button>
  );
}
