// Stands where a page will be, and says so.
import { EmptyState } from '../ui';

export function NotThereYet({ name }: { name: string }) {
  return (
    <div className="grid h-full flex-1 place-items-center">
      <EmptyState
        icon="clock"
        title={`${name} is not there yet.`}
        detail="This part of Pelluvo is still being built."
      />
    </div>
  );
}
