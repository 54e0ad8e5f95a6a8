// A side panel that slides in from the right.
import { motion, type Transition } from 'motion/react';
import { type ReactNode, useId, useRef } from 'react';
import { createPortal } from 'react-dom';
import { IconButton } from './Button';
import { cx } from './cx';
import type { IconName } from './icons';
import { PanelIcon } from './Modal';
import { modalBackdrop } from './motion';
import { keepTabInside, useFocusInside, useOverlay, useOverlayPresence } from './overlays';

const SLIDE: Transition = { type: 'spring', stiffness: 380, damping: 36 };

export interface DrawerProps {
  open: boolean;
  onClose: () => void;
  title: ReactNode;
  subtitle?: ReactNode;
  icon?: IconName;
  children?: ReactNode;
  footer?: ReactNode;
  width?: number;
}

export function Drawer(props: DrawerProps) {
  const { open, onClose, title, subtitle, icon, children, footer, width = 460 } = props;
  const { mounted, closing } = useOverlayPresence(open);
  const panel = useRef<HTMLDivElement>(null);
  const titleId = useId();

  const layer = useOverlay(open, panel, (event) => {
    if (event.key === 'Escape') {
      event.preventDefault();
      event.stopImmediatePropagation();
      onClose();
    } else keepTabInside(event, panel.current);
  });
  useFocusInside(open, panel);

  if (!mounted) return null;
  const away = { x: width + 40, transition: SLIDE };
  return createPortal(
    <motion.div
      initial="hidden"
      animate={closing ? 'exit' : 'show'}
      inert={closing}
      style={{ zIndex: layer }}
      className={cx('fixed inset-0 overflow-hidden', closing && 'pointer-events-none')}
    >
      <motion.div
        variants={modalBackdrop}
        onClick={onClose}
        className="absolute inset-0 bg-scrim"
      />
      <motion.div
        ref={panel}
        variants={{ hidden: away, show: { x: 0, transition: SLIDE }, exit: away }}
        role="dialog"
        aria-modal="true"
        aria-labelledby={titleId}
        tabIndex={-1}
        style={{ width }}
        className="absolute inset-y-0 right-0 flex max-w-full flex-col border-l border-line bg-surface shadow-overlay outline-none"
      >
        <header className="flex items-center gap-3.5 border-b border-line px-5 py-4">
          {icon && <PanelIcon name={icon} />}
          <div className="min-w-0 flex-1">
            <h2 id={titleId} className="truncate text-lg leading-snug font-bold text-ink">
              {title}
            </h2>
            {subtitle && <p className="truncate text-sm text-muted">{subtitle}</p>}
          </div>
          <IconButton icon="x" label="Close" onClick={onClose} />
        </header>
        <div className="min-h-0 flex-1 overflow-y-auto overscroll-contain p-5">{children}</div>
        {footer && <footer className="border-t border-line bg-raised px-5 py-4">{footer}</footer>}
      </motion.div>
    </motion.div>,
    document.body,
  );
}
