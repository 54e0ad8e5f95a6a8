// The splash screen. Boots the app store, and offers a retry if that fails.
import { useApp } from '../state/store';
import { useLoad } from '../state/use-load';
import { Button, Icon, Spinner } from '../ui';

export function Boot() {
  const { error: failure, loading, reload } = useLoad(() => useApp.getState().boot(), []);

  return (
    <main className="grid h-full place-items-center p-6">
      <div className="rise [--rise-scale:0.94] [--rise:0px] flex flex-col items-center gap-4 text-center">
        {failure === null ? (
          <>
            <span className="grid size-16 place-items-center rounded-tile bg-brand text-on-brand shadow-brand">
              <Spinner size={26} />
            </span>
            <p className="text-sm text-muted">Starting Pelluvo…</p>
          </>
        ) : (
          <>
            <span className="grid size-16 place-items-center rounded-full bg-danger-soft text-danger">
              <Icon name="warning" size={26} />
            </span>
            <div role="alert">
              <h1 className="text-lg font-bold text-ink">Pelluvo could not start</h1>
              <p className="mt-1 max-w-sm wrap-anywhere text-muted">{failure}</p>
            </div>
            <Button variant="primary" icon="refresh" loading={loading} onClick={reload}>
              Try again
            </Button>
          </>
        )}
      </div>
    </main>
  );
}
