// The page layout and picture cards shared by the business chooser and the branch screen.
import { type CSSProperties, type ReactNode, useState } from 'react';
import { mediaUrl } from '../../lib/platform';
import { Button, cx, Icon, type IconName, Spinner } from '../../ui';
import { DELAYED_FADE_IN } from './form-parts';
import { PelluvoLogo } from './PelluvoLogo';

/** Server paths are kept as they are (for a page served over HTTP); others become media URLs. */
function cardImage(source: string | null | undefined): string | null {
  // Null, undefined and an empty path all become null, which callers treat as having no image.
  if (!source) return null;
  // The pattern is anchored at the start: “/uploads/a.png” is kept, while “uploads/a.png” or
  // “/home/img/a.png” goes through mediaUrl.
  return /^\/(uploads|img)\//.test(source) ? source : mediaUrl(source);
}

/**
 * Returns undefined without a picture, so that the page keeps the plain background of its class.
 */
function screenBackground(source: string | null | undefined): CSSProperties | undefined {
  const url = cardImage(source);
  if (!url) return undefined;
  // A darkening layer that goes from 75% at the top to 85% at the bottom, to keep the text
  // readable on bright pictures.
  const overlay = 'linear-gradient(rgb(3 5 6 / 75%), rgb(3 5 6 / 85%))';
  // The first layer is painted on top, so the overlay must precede the picture. JSON.stringify
  // quotes and escapes the address, without which a bracket or quotation mark in it would break
  // the CSS value.
  return { background: `${overlay}, url(${JSON.stringify(url)}) center / cover no-repeat` };
}

/**
 * A button appears only if its handler is given, so a screen leaves out the ways of leaving that
 * it doesn't offer.
 */
export interface ChooserNavProps {
  onBack?: () => void;
  backLabel?: string;
  onSignOut?: () => void;
  signingOut?: boolean;
  /** Set while a business is being opened, which must not be interrupted. */
  disabled?: boolean;
}

function ChooserNav(props: ChooserNavProps) {
  // signingOut affects the sign-out button alone, whereas disabled blocks both.
  const { onBack, backLabel = 'Back', onSignOut, signingOut, disabled } = props;
  // Avoids an empty navigation landmark when there is no button to put in it.
  if (!onBack && !onSignOut) return null;
  return (
    <nav aria-label="Leave this screen" className="flex gap-2 max-sm:*:px-3.5 sm:gap-2.5">
      {onBack && (
        <Button icon="chevronLeft" disabled={disabled} onClick={onBack}>
          {backLabel}
        </Button>
      )}
      {onSignOut && (
        <Button icon="logout" loading={signingOut} disabled={disabled} onClick={onSignOut}>
          Sign out
        </Button>
      )}
    </nav>
  );
}

/**
 * The written name is hidden from screen readers, because the logo beside it already carries it as
 * a label.
 */
function Top(nav: ChooserNavProps) {
  return (
    <header className="flex items-center justify-between gap-2 px-4 pt-6 pb-3 sm:px-8">
      <span className="flex items-center gap-3">
        <PelluvoLogo className="size-10 shrink-0" />
        <span aria-hidden="true" className="text-xl font-bold tracking-tight max-sm:hidden">
          Pell<span className="text-brand-ink">uvo</span>
        </span>
      </span>
      <ChooserNav {...nav} />
    </header>
  );
}

/** Renders nothing, instead of the broken-image icon, if the picture fails to load. */
function Picture({ src, className }: { src: string; className: string }) {
  // Remembers which address failed instead of a plain flag. If a.png fails and src then changes to
  // b.png, the two differ and the new picture gets its own attempt without a reset.
  const [failedSrc, setFailedSrc] = useState<string | null>(null);
  if (failedSrc === src) return null;
  return (
    <img
      src={src}
      alt=""
      loading="lazy"
      draggable={false}
      onError={() => setFailedSrc(src)}
      className={className}
    />
  );
}

/**
 * The logo is optional, but the icon is required because it takes the logo's place.
 */
interface CardIconProps {
  logo: string | null | undefined;
  icon: IconName;
}

/**
 * The icon stands in for a missing logo. A logo that has an address but fails to load leaves the
 * frame empty, since Picture then renders nothing.
 */
function CardIcon({ logo, icon }: CardIconProps) {
  const url = cardImage(logo);
  return (
    <span className="grid size-16 shrink-0 place-items-center overflow-hidden rounded-tile border border-ink/15 bg-bg/70 text-(--accent)">
      {url ? (
        <Picture src={url} className="size-full object-cover" />
      ) : (
        <Icon name={icon} size={37} />
      )}
    </span>
  );
}

/**
 * Inherits logo and icon from the small badge, and the same icon is drawn large when the card has
 * no picture.
 */
export interface PictureCardProps extends CardIconProps {
  name: string;
  detail: string;
  /**
   * Any CSS colour. It is handed down as the --accent custom property, which the tint, hover
   * border and icons read.
   */
  accent: string;
  picture?: string | null;
  /** The button's label. */
  action: string;
  disabled: boolean;
  /**
   * Marks the card being opened: it shows a spinner and keeps its full strength. With disabled
   * true, a card with opening false fades to 60%. The branch screen passes its busy flag for both,
   * so none of its cards fade.
   */
  opening: boolean;
  onOpen: () => void;
}

/**
 * Purely driven by its props: the parent owns the busy state and must set disabled and opening
 * itself after onOpen.
 */
export function PictureCard(props: PictureCardProps) {
  const { name, detail, accent, picture, icon, logo, action, disabled, opening, onOpen } = props;
  const url = cardImage(picture);
  // The cast is needed because React's style type has no custom properties. The tint, picture and
  // dark fade share one z-index, so their order in the markup decides what covers what: the tint
  // lies lowest and the fade covers the picture to keep the name readable. The isolate class
  // confines those negative layers to the card.
  return (
    <article
      style={{ '--accent': accent } as CSSProperties}
      className={cx(
        'group relative isolate flex min-h-48 flex-col justify-end gap-5 overflow-hidden rounded-[24px] border border-line bg-surface p-5 transition-colors duration-150 sm:min-h-64',
        disabled ? !opening && 'opacity-60' : 'hover:border-(--accent)',
      )}
    >
      <div className="absolute inset-0 -z-10 bg-linear-to-br from-(--accent)/30 to-transparent to-65%" />
      {url ? (
        <>
          <Picture src={url} className="absolute inset-0 -z-10 size-full object-cover" />
          <div className="absolute inset-0 -z-10 bg-linear-to-t from-bg via-bg/85 to-bg/10" />
        </>
      ) : (
        <Icon
          name={icon}
          size={150}
          strokeWidth={1.1}
          className="absolute -top-5 -right-6 -z-10 text-(--accent) opacity-25"
        />
      )}
      <div className="flex min-w-0 items-center gap-3.5">
        <CardIcon logo={logo} icon={icon} />
        <div className="min-w-0">
          <h2 className="line-clamp-2 text-lg leading-tight font-bold break-words">{name}</h2>
          <p className="mt-1 truncate text-sm text-muted">{detail}</p>
        </div>
      </div>
      <button
        type="button"
        disabled={disabled}
        aria-label={`${action}: ${name}`}
        onClick={onOpen}
        // `after:inset-0` stretches the button's touch area over the whole card.
        className="control press flex h-12 items-center gap-2.5 rounded-full bg-ink/10 px-5 font-semibold group-hover:bg-brand group-hover:text-on-brand after:absolute after:inset-0 focus-visible:bg-brand focus-visible:text-on-brand disabled:opacity-100"
      >
        {opening ? <Spinner size={18} /> : <Icon name="arrowRight" size={18} />}
        <span className="flex-1 text-left">{action}</span>
        <Icon name="chevronRight" size={16} />
      </button>
    </article>
  );
}

/**
 * The page keeps no state. Its caller decides between loading, error and cards through these
 * props.
 */
export interface ChooserPageProps {
  nav: ChooserNavProps;
  background?: string | null;
  /** The heading and text beside the cards. */
  intro: ReactNode;
  /** The accessible name of the card list. */
  label: string;
  /** Shown with a spinner while there is neither a card nor an error. */
  loading: string | null;
  /** Fades in after a delay, so that a screen that is about to be skipped doesn't flash. */
  delayed?: boolean;
  /**
   * A falsy value leaves out the whole sticky box.
   */
  error: ReactNode;
  /**
   * The cards, laid out in a grid that fits as many columns of at least 16.5rem as the width
   * allows.
   */
  children: ReactNode;
}

export function ChooserPage(props: ChooserPageProps) {
  const { nav, background, intro, label, loading, delayed, error, children } = props;
  // The background sits on the outer element and so appears at once, while the delayed fade covers
  // everything inside, including the navigation. The loading text doubles as the flag for its
  // spinner, and null removes both.
  return (
    <main data-theme="dark" style={screenBackground(background)} className="h-full bg-bg text-ink">
      <div className={cx('flex h-full flex-col', (loading || delayed) && DELAYED_FADE_IN)}>
        <Top {...nav} />
        <div className="flex min-h-0 flex-1 gap-10 px-4 max-lg:flex-col max-lg:gap-4 sm:px-8">
          <div className="flex shrink-0 flex-col justify-center gap-6 pb-20 lg:w-80 max-lg:gap-3 max-lg:pt-3 max-lg:pb-0">
            {intro}
          </div>
          <section
            aria-label={label}
            className="flex min-w-0 flex-1 flex-col overflow-y-auto overscroll-contain py-6 max-lg:pt-1"
          >
            <div className="flex flex-col gap-5 sm:my-auto">
              {loading && (
                <p className="flex items-center justify-center gap-3 py-16 text-muted">
                  <Spinner size={20} />
                  {loading}
                </p>
              )}
              <div className="stagger grid grid-cols-[repeat(auto-fit,minmax(16.5rem,1fr))] gap-4">
                {children}
              </div>
              {/* Sticky, so that it stays visible when the cards scroll. */}
              {error && <div className="sticky bottom-0">{error}</div>}
            </div>
          </section>
        </div>
      </div>
    </main>
  );
}

/**
 * The second part gets its own line and the brand colour. The space before it keeps the words
 * apart when the heading is read as text, as in “Select your branch”.
 */
export function ChooserTitle({ first, second }: { first: string; second: string }) {
  return (
    <h1 className="text-3xl leading-[1.1] font-bold tracking-tight sm:text-4xl">
      {first} <span className="block text-brand-ink">{second}</span>
    </h1>
  );
}
