// Renders the toasts.
import { AnimatePresence, motion } from 'motion/react';
import { useEffect, useRef } from 'react';
import { createPortal } from 'react-dom';
import { type ToastMessage, useToasts } from '../state/toasts';
import { cx, Icon, IconButton, type IconName, type NoticeKind, toastVariants } from '../ui';
import { useToastPosition } from './toast-position';

const STYLE: Record<NoticeKind, { icon: IconName; border: string; tile: string }> = {
  success: { icon: 'check', border: 'border-brand/40', tile: 'bg-brand-soft text-brand-ink' },
  error: { icon: 'warning', border: 'border-danger/40', tile: 'bg-danger-soft text-danger' },
  warn: { icon: 'warning', border: 'border-warn/40', tile: 'bg-warn-soft text-warn' },
  info: { icon: 'info', border: 'border-info/40', tile: 'bg-info-soft text-info' },
};

export function Toasts() {
  const toasts = useToasts((state) => state.toasts);
  const column = useRef<HTMLElement>(null);
  useToastPosition(column, toasts.length);
  // A portal of its own keeps toasts above every dialog, and on screen when one closes.
  return createPortal(
    <section
      ref={column}
      aria-label="Notices"
      className="pointer-events-none fixed right-5 bottom-5 z-1000 flex flex-col items-end gap-2.5 narrow:inset-x-3 narrow:bottom-[calc(76px+env(safe-area-inset-bottom))] narrow:items-stretch"
    >
      <AnimatePresence mode="popLayout">
        {toasts.map((message) => (
          <Toast key={message.id} {...message} />
        ))}
      </AnimatePresence>
    </section>,
    document.body,
  );
}

function Toast({ id, kind, title, detail, duration }: ToastMessage) {
  const { icon, border, tile } = STYLE[kind];
  // Counted from here, because a slow computer can take seconds to draw the page.
  useEffect(() => {
    const timer = setTimeout(() => useToasts.getState().dismiss(id), duration);
    return () => clearTimeout(timer);
  }, [id, duration]);
  return (
    <motion.div
      layout="position"
      variants={toastVariants}
      initial="hidden"
      animate="show"
      exit="exit"
      role={kind === 'error' ? 'alert' : 'status'}
      className={cx(
        'flex max-w-105 min-w-75 items-center gap-3 rounded-card border bg-surface p-3 shadow-overlay narrow:max-w-none narrow:min-w-0',
        border,
      )}
    >
      <span className={cx('grid size-9 shrink-0 place-items-center rounded-field', tile)}>
        <Icon name={icon} size={18} />
      </span>
      <div className="min-w-0 flex-1">
        <p className="leading-snug font-semibold break-words text-ink">{title}</p>
        {detail && <p className="mt-0.5 text-xs leading-snug break-words text-muted">{detail}</p>}
      </div>
      <IconButton
        icon="x"
        size="sm"
        variant="plain"
        label="Dismiss"
        // The rest of a toast lets taps through to what it covers.
        className="pointer-events-auto self-start"
        onClick={() => useToasts.getState().dismiss(id)}
      />
    </motion.div>
  );
}
