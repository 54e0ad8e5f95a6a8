// Fills the window when rendering fails outside any page, instead of leaving it blank.
import { Button, EmptyState } from '../ui';

export function Crashed({ onRetry }: { onRetry: () => void }) {
  return (
    <main role="alert" className="grid h-full place-items-center">
      <EmptyState
        icon="warning"
        tone="danger"
        title="Pelluvo ran into a problem."
        detail="What was saved is safe. Try again to keep the open ticket; reload only if that doesn’t help."
        action={
          <div className="flex gap-2.5">
            <Button onClick={() => window.location.reload()}>Reload</Button>
            <Button variant="primary" icon="refresh" onClick={onRetry}>
              Try again
            </Button>
          </div>
        }
      />
    </main>
  );
}
