// Set-up step: a spinner while the register opens, or the error with a retry.
import { Button, cx, Icon, Spinner } from '../../ui';
import { StepTitle } from './step-parts';
import type { OnboardingFlow } from './use-onboarding';

export function OpeningStep({ flow }: { flow: OnboardingFlow }) {
  const { openingError } = flow.state;
  return (
    <div className="m-auto flex max-w-md flex-col items-center gap-5 px-6 pb-24 text-center">
      <span
        className={cx(
          'grid size-16 place-items-center rounded-full',
          openingError ? 'bg-danger-soft text-danger' : 'bg-brand-soft text-brand-ink',
        )}
      >
        {openingError ? <Icon name="warning" size={28} /> : <Spinner size={28} />}
      </span>
      <StepTitle>Opening your register</StepTitle>
      {openingError && (
        <>
          <p role="alert" className="font-medium text-balance text-danger">
            {openingError}
          </p>
          <Button
            variant="primary"
            size="lg"
            icon="refresh"
            onClick={() => void flow.openDashboard().catch(() => {})}
          >
            Try again
          </Button>
        </>
      )}
    </div>
  );
}
