// A link to another page of the window.
import type { ComponentProps } from 'react';
import { useLocation, useNavigate } from 'react-router';

export interface PageLinkProps extends ComponentProps<'button'> {
  to: string;
  /** Called on hover, touch or focus, to load the target's code before the click. */
  preload?: () => void;
}

/** Use this instead of `<a href>` or `Link`, over which the browser shows an address bubble. */
export function PageLink({ to, preload, onClick, ...rest }: PageLinkProps) {
  const navigate = useNavigate();
  const { pathname } = useLocation();
  return (
    // biome-ignore lint/a11y/useSemanticElements: an anchor would show the address bubble.
    <button
      type="button"
      role="link"
      onPointerEnter={preload}
      onFocus={preload}
      {...rest}
      onClick={(event) => {
        onClick?.(event);
        navigate(to, { replace: to === pathname });
      }}
    />
  );
}
