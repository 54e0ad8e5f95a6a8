// A dialog over the page.
import { motion } from 'motion/react';
import { type ReactNode, useId, useRef } from 'react';
import { createPortal } from 'react-dom';
import { IconButton } from './Button';
import { cx } from './cx';
import { Icon } from './Icon';
import type { IconName } from './icons';
import { modalBackdrop, modalPanel } from './motion';
import { keepTabInside, useFocusInside, useOverlay, useOverlayPresence } from './overlays';

const SIZES = { sm: 448, md: 672, lg: 896, xl: 1152 };

export interface ModalProps {
  open: boolean;
  onClose: () => void;
  title?: ReactNode;
  subtitle?: ReactNode;
  icon?: IconName;
  /** Shown after the title. */
  badge?: ReactNode;
  children?: ReactNode;
  footer?: ReactNode;
  size?: keyof typeof SIZES;
  /** Off while an operation of the dialog runs. */
  dismissible?: boolean;
}

export function Modal(props: ModalProps) {
  const { open, onClose, title, subtitle, icon, badge, children, footer } = props;
  const { size = 'md', dismissible = true } = props;
  const { mounted, closing } = useOverlayPresence(open);
  const panel = useRef<HTMLDivElement>(null);
  const titleId = useId();

  const layer = useOverlay(open, panel, (event) => {
    if (event.key === 'Escape' && dismissible) {
      event.preventDefault();
      event.stopImmediatePropagation();
      onClose();
    } else keepTabInside(event, panel.current);
  });
  useFocusInside(open, panel);

  if (!mounted) return null;
  return createPortal(
    <motion.div
      initial="hidden"
      animate={closing ? 'exit' : 'show'}
      inert={closing}
      style={{ zIndex: layer }}
      className={cx('fixed inset-0 grid place-items-center p-4', closing && 'pointer-events-none')}
    >
      <motion.div
        variants={modalBackdrop}
        onClick={dismissible ? onClose : undefined}
        className="absolute inset-0 bg-scrim"
      />
      <motion.div
        ref={panel}
        variants={modalPanel}
        role="dialog"
        aria-modal="true"
        aria-labelledby={title ? titleId : undefined}
        tabIndex={-1}
        style={{ maxWidth: SIZES[size] }}
        className="relative flex max-h-[90vh] w-full flex-col overflow-hidden rounded-tile border border-line bg-surface shadow-overlay outline-none"
      >
        {(title || icon) && (
          <header className="flex items-center gap-3.5 px-6 pt-5 pb-4">
            {icon && <PanelIcon name={icon} />}
            <div className="min-w-0 flex-1">
              <div className="flex flex-wrap items-center gap-x-2.5 gap-y-1">
                <h2 id={titleId} className="text-lg leading-snug font-bold text-ink">
                  {title}
                </h2>
                {badge}
              </div>
              {subtitle && <p className="mt-0.5 text-sm leading-snug text-muted">{subtitle}</p>}
            </div>
            {dismissible && (
              <IconButton icon="x" label="Close" onClick={onClose} className="self-start" />
            )}
          </header>
        )}
        <div className="min-h-0 flex-1 overflow-y-auto overscroll-contain px-6 py-2 last:pb-6">
          {children}
        </div>
        {footer && (
          <footer className="mt-3 border-t border-line bg-raised px-6 py-4">{footer}</footer>
        )}
      </motion.div>
    </motion.div>,
    document.body,
  );
}

/** The tile that holds a dialog's icon. */
export function PanelIcon({ name }: { name: IconName }) {
  return (
    <span className="grid size-11 shrink-0 place-items-center rounded-field bg-brand-soft text-brand-ink">
      <Icon name={name} size={20} />
    </span>
  );
}
