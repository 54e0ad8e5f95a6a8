// The base of every dialog and drawer: backdrop, focus trap and Escape to close.
import { motion, type Variants } from 'motion/react';
import { type CSSProperties, type ReactNode, useRef } from 'react';
import { createPortal } from 'react-dom';
import { cx } from './cx';
import { modalBackdrop } from './motion';
import {
  isStrayTap,
  keepTabInside,
  useFocusInside,
  useOverlay,
  useOverlayPresence,
} from './overlays';

export interface OverlayProps {
  open: boolean;
  onClose: () => void;
  dismissible?: boolean;
  /** The id of the element that names the panel. */
  labelledBy?: string;
  /** The panel's enter and exit animations. */
  variants: Variants;
  className: string;
  panelClassName: string;
  panelStyle: CSSProperties;
  children: ReactNode;
}

export function Overlay(props: OverlayProps) {
  const { open, onClose, dismissible = true, labelledBy, variants, children } = props;
  const { mounted, closing } = useOverlayPresence(open);
  const panel = useRef<HTMLDivElement>(null);

  const layer = useOverlay(open, panel, (event) => {
    if (event.key === 'Escape' && dismissible) {
      event.preventDefault();
      event.stopImmediatePropagation();
      // An inline box marks its Cancel button, so that Escape closes it before the panel.
      const cancel = panel.current?.querySelector<HTMLElement>('[data-escape]');
      if (cancel) cancel.click();
      else onClose();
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
      className={cx('fixed inset-0', closing && 'pointer-events-none', props.className)}
    >
      <motion.div
        variants={modalBackdrop}
        onClick={(tap) => dismissible && !isStrayTap(tap) && onClose()}
        className="absolute inset-0 bg-scrim"
      />
      <motion.div
        ref={panel}
        variants={variants}
        role="dialog"
        aria-modal="true"
        aria-labelledby={labelledBy}
        tabIndex={-1}
        style={props.panelStyle}
        className={cx('flex flex-col bg-surface shadow-overlay outline-none', props.panelClassName)}
      >
        {children}
      </motion.div>
    </motion.div>,
    document.body,
  );
}
