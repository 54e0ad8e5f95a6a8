// Set-up step: pick one of the owner's existing businesses.
import { profileFor } from '@shared/business';
import { Button, Icon } from '../../ui';
import { StepTitle } from './step-parts';
import type { OnboardingFlow } from './use-onboarding';

export function ChooseStep({ flow }: { flow: OnboardingFlow }) {
  const { shops, connecting } = flow.state;
  return (
    <div className="min-h-0 flex-1 overflow-y-auto px-4 pb-8 sm:px-6">
      <div className="mx-auto flex min-h-full w-full max-w-2xl flex-col justify-center gap-6">
        <StepTitle>Which business is this till for?</StepTitle>
        <ul className="flex flex-col gap-3">
          {shops.map((shop) => {
            const { icon, label } = profileFor(shop.businessType);
            return (
              <li
                key={shop.id}
                className="flex flex-wrap items-center gap-4 rounded-tile border border-line bg-surface p-4 shadow-card"
              >
                <span className="grid size-14 shrink-0 place-items-center rounded-card bg-brand-soft text-brand-ink">
                  <Icon name={icon} size={26} />
                </span>
                <div className="min-w-0 flex-1">
                  <h3 className="truncate text-lg font-bold">{shop.name}</h3>
                  <p className="truncate text-muted">{label}</p>
                </div>
                <Button
                  variant="primary"
                  className="h-12 max-sm:w-full"
                  iconRight="arrowRight"
                  loading={connecting === shop.id}
                  onClick={() => void flow.linkShop(shop)}
                >
                  Use on this computer
                </Button>
              </li>
            );
          })}
        </ul>
        <div className="flex flex-wrap justify-center gap-2.5">
          <Button icon="plus" disabled={connecting !== null} onClick={() => flow.go('mode', 'new')}>
            Set up another business
          </Button>
          <Button
            variant="plain"
            icon="logout"
            disabled={connecting !== null}
            onClick={flow.leaveAccount}
          >
            Use a different account
          </Button>
        </div>
      </div>
    </div>
  );
}
