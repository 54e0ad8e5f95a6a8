// The layout of every sign-in page: a form column beside a hero picture.
import { type ReactNode, useState } from 'react';
import { cx, lazyView } from '../../ui';
import { useLoginBackdrop } from './login-picture';
import { PelluvoLogo } from './PelluvoLogo';

// The product drawings would be a seventh of the code that the first screen waits for.
const GoodsWall = lazyView(() => import('./GoodsWall'), 'GoodsWall');

interface AuthHeroProps {
  title: string;
  subtitle: string;
}

export interface SignInPageProps extends AuthHeroProps {
  /** Animates the page in. Used for the first screen that a new owner sees. */
  entrance?: boolean;
  children: ReactNode;
}

export function SignInPage({ title, subtitle, entrance, children }: SignInPageProps) {
  const backdrop = useLoginBackdrop();
  return (
    <main
      // The row is reversed to put the form on the left, where toasts can't cover it.
      data-theme="dark"
      style={backdrop ? { backgroundImage: `url("${backdrop.picture}")` } : undefined}
      className={cx(
        'relative isolate flex h-full flex-row-reverse overflow-hidden bg-bg bg-cover bg-center text-ink',
        entrance && 'rise [--rise-scale:0.985] [--rise:18px] [animation-duration:0.5s]',
      )}
    >
      {backdrop?.video && <BackdropVideo key={backdrop.video} src={backdrop.video} />}
      {backdrop && (
        <div className="absolute inset-0 -z-10 bg-linear-to-b from-bg/90 via-bg/20 to-bg/90" />
      )}
      <AuthHero title={title} subtitle={subtitle} hasBackdrop={backdrop !== null} />
      <div className="m-3 flex min-w-0 flex-1 flex-col overflow-y-auto overscroll-contain rounded-[26px] border border-line bg-surface px-5 max-sm:m-0 max-sm:rounded-none max-sm:border-0 lg:mr-0 lg:max-w-[480px] lg:basis-[42%]">
        {children}
      </div>
    </main>
  );
}

/** Hidden until it can play, so the picture stays visible if the video is slow or broken. */
function BackdropVideo({ src }: { src: string }) {
  const [state, setState] = useState<'loading' | 'playing' | 'failed'>('loading');
  if (state === 'failed') return null;
  return (
    <video
      src={src}
      autoPlay
      muted
      loop
      playsInline
      tabIndex={-1}
      onLoadedData={() => setState('playing')}
      onError={() => setState('failed')}
      className={cx(
        'absolute inset-0 -z-10 size-full object-cover',
        state === 'loading' && 'invisible',
      )}
    />
  );
}

function AuthHero({ title, subtitle, hasBackdrop }: AuthHeroProps & { hasBackdrop: boolean }) {
  return (
    <aside className="relative flex min-w-0 flex-1 flex-col justify-between overflow-hidden p-9 max-lg:hidden">
      {!hasBackdrop && <GoodsWall />}
      <div className="flex items-center gap-3.5">
        <PelluvoLogo className="size-11 shrink-0" />
        <p className="line-clamp-2 text-2xl leading-tight font-bold tracking-tight">{title}</p>
      </div>
      <p className="text-sm text-ink/70">{subtitle}</p>
    </aside>
  );
}
