// A side panel that slides in from the right.
import type { Transition } from 'motion/react';
import { type ReactNode, useId } from 'react';
import { IconButton } from './Button';
import type { IconName } from './icons';
import { PanelIcon } from './Modal';
import { Overlay } from './Overlay';

/**
 * Lays a header, a scrolling body and an optional footer into an `Overlay` panel fixed to the
 * right edge. This spring drives the panel both ways: it starts beyond the edge, moves to 0 when
 * shown and leaves by the same path. Closing is up to the parent, since `onClose` only asks it to
 * set `open` to false.
 */
const SLIDE: Transition = { type: 'spring', stiffness: 380, damping: 36 };

export interface DrawerProps {
  open: boolean;
  onClose: () => void;
  title: ReactNode;
  subtitle?: ReactNode;
  icon?: IconName;
  children?: ReactNode;
  footer?: ReactNode;
  /**
   * In pixels, 460 by default. In a narrower window `max-w-full` limits the panel to the window's
   * width.
   */
  width?: number;
}

export function Drawer(props: DrawerProps) {
  const { open, onClose, title, subtitle, icon, children, footer, width = 460 } = props;
  const titleId = useId();
  // Serves as both the start and the exit position. At the default width the panel moves 500
  // pixels to the right, which is its own 460 and 40 to spare.
  const away = { x: width + 40, transition: SLIDE };
  return (
    <Overlay
      open={open}
      onClose={onClose}
      labelledBy={titleId}
      variants={{ hidden: away, show: { x: 0, transition: SLIDE }, exit: away }}
      className="overflow-hidden"
      panelClassName="absolute inset-y-0 right-0 max-w-full border-l border-line"
      panelStyle={{ width }}
    >
      <header className="flex items-center gap-3.5 border-b border-line px-5 py-4 flat:py-2.5">
        {icon && <PanelIcon name={icon} />}
        <div className="min-w-0 flex-1">
          <h2 id={titleId} className="truncate text-lg leading-snug font-bold text-ink">
            {title}
          </h2>
          {subtitle && <p className="line-clamp-2 text-sm text-muted wrap-anywhere">{subtitle}</p>}
        </div>
        <IconButton icon="x" label="Close" onClick={onClose} />
      </header>
      <div className="min-h-0 flex-1 overflow-y-auto overscroll-contain p-5 flat:py-3.5">
        {children}
      </div>
      {footer && (
        <footer
          data-avoid-toasts
          className="flex flex-wrap items-center justify-end gap-2.5 border-t border-line bg-raised px-5 py-4 flat:py-2.5"
        >
          {footer}
        </footer>
      )}
    </Overlay>
  );
}
