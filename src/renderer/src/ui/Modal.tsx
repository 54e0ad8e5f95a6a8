// A dialog over the page.
import { type ReactNode, useId } from 'react';
import { IconButton } from './Button';
import { cx } from './cx';
import { Icon } from './Icon';
import type { IconName } from './icons';
import { modalPanel } from './motion';
import { Overlay } from './Overlay';

/**
 * Centres a panel over the page through `Overlay`, with an optional header and footer around a
 * scrolling body. These are the panel's greatest widths in pixels; in a smaller window it shrinks
 * to fit. `PanelIcon` draws the header's tile and is shared with `Drawer`. The parent owns `open`
 * and must clear it in `onClose`.
 */
const SIZES = { sm: 448, md: 672, lg: 896, xl: 1152 };

export interface ModalProps {
  open: boolean;
  onClose: () => void;
  /**
   * Also names the dialog for screen readers. Without a title and an icon the whole header is left
   * out, and with it the subtitle, the badge and the Close button.
   */
  title?: ReactNode;
  subtitle?: ReactNode;
  icon?: IconName;
  /** Colours the icon's tile. */
  tone?: 'danger';
  /** Shown after the title. */
  badge?: ReactNode;
  children?: ReactNode;
  /** A right-aligned row, usually `FormButtons`. Give `mr-auto` to what belongs at the left. */
  footer?: ReactNode;
  size?: keyof typeof SIZES;
  /** Set to false to keep the dialog open while its operation runs. */
  dismissible?: boolean;
}

export function Modal(props: ModalProps) {
  const { open, onClose, title, subtitle, icon, tone, badge, children, footer } = props;
  // When `dismissible` is false, the Close button is hidden and `Overlay` ignores Escape and taps
  // on the backdrop. Buttons in the footer still work, so the caller has to disable those itself.
  const { size = 'md', dismissible = true } = props;
  const titleId = useId();
  // The panel is limited in height and only its middle part scrolls, so the header and footer stay
  // in view however long the content is.
  return (
    <Overlay
      open={open}
      onClose={onClose}
      dismissible={dismissible}
      labelledBy={title ? titleId : undefined}
      variants={modalPanel}
      className="grid place-items-center p-4"
      panelClassName="relative max-h-[90vh] flat:max-h-[calc(100vh-2rem)] w-full overflow-hidden rounded-tile border border-line"
      panelStyle={{ maxWidth: SIZES[size] }}
    >
      {(title || icon) && (
        <header className="flex items-center gap-3.5 px-6 pt-5 pb-4 flat:pt-3 flat:pb-2">
          {icon && <PanelIcon name={icon} tone={tone} />}
          <div className="min-w-0 flex-1">
            <div className="flex flex-wrap items-center gap-x-2.5 gap-y-1">
              <h2 id={titleId} className="text-lg leading-snug font-bold text-ink">
                {title}
              </h2>
              {badge}
            </div>
            {subtitle && (
              <p className="mt-0.5 text-sm leading-snug text-pretty text-muted">{subtitle}</p>
            )}
          </div>
          {dismissible && (
            <IconButton icon="x" label="Close" onClick={onClose} className="self-start" />
          )}
        </header>
      )}
      <div className="min-h-0 flex-1 overflow-y-auto overscroll-contain px-6 py-2 last:pb-6 flat:last:pb-4">
        {children}
      </div>
      {footer && (
        <footer
          data-avoid-toasts
          className="mt-3 flex flex-wrap items-center justify-end gap-2.5 border-t border-line bg-raised px-6 py-4 flat:mt-2 flat:py-2.5"
        >
          {footer}
        </footer>
      )}
    </Overlay>
  );
}

/** The tile that holds a dialog's icon. On a phone the title needs its width. */
export function PanelIcon({ name, tone }: { name: IconName; tone?: 'danger' }) {
  // Any tone but `danger` gives the brand colours, which is what `Drawer` gets, as it passes none.
  return (
    <span
      className={cx(
        'grid size-11 shrink-0 place-items-center rounded-field max-sm:hidden',
        tone === 'danger' ? 'bg-danger-soft text-danger' : 'bg-brand-soft text-brand-ink',
      )}
    >
      <Icon name={name} size={20} />
    </span>
  );
}
