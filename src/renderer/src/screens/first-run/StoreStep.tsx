// Set-up step: the shop's details. Only the name is required.
import { profileFor } from '@shared/business';
import { COUNTRIES } from '../../lib/countries';
import { currencyOptions } from '../../lib/currencies';
import { Button, type FieldChange, Form, Input, Select, Switch } from '../../ui';
import { ErrorLine } from '../sign-in';
import { StepHeading, SummaryRow } from './step-parts';
import { PLACEHOLDERS, sampleHint } from './trades';
import { countryChoice, type OnboardingFlow, type OnboardingState } from './use-onboarding';

const COUNTRY_OPTIONS = COUNTRIES.map(({ code, name }) => ({ value: code, label: name }));

type TextField = {
  [Key in keyof OnboardingState]: OnboardingState[Key] extends string ? Key : never;
}[keyof OnboardingState];

export function StoreStep({ flow }: { flow: OnboardingFlow }) {
  const { state, patch } = flow;
  const { owner, storeName, creating } = state;
  const type = profileFor(state.businessType);
  // Checked here because the main process rejects it only at the PIN step, which has no way back.
  const isTaxValid = Number(state.taxRate) >= 0 && Number(state.taxRate) <= 100;
  const ready = storeName.trim().length >= 2 && isTaxValid;

  const field = (name: Exclude<TextField, 'step' | 'path'>) => ({
    name,
    value: state[name],
    onChange: ({ target }: FieldChange) => patch({ [name]: target.value }),
  });

  return (
    <Form
      noValidate
      className="flex min-h-0 flex-1 flex-col"
      onSubmit={() => {
        if (ready) void flow.createBusiness();
      }}
    >
      <div className="min-h-0 flex-1 overflow-y-auto px-4 sm:px-6">
        <div className="mx-auto flex min-h-full max-w-4xl flex-col justify-center py-2">
          <div className="flex flex-col gap-3.5 rounded-[24px] border border-line bg-surface p-5 xl:gap-5 xl:p-7 shadow-card">
            <StepHeading
              icon={type.icon}
              title="Your shop details"
              detail="These print on every receipt. You can change them later in Settings."
            />
            <div className="grid grid-cols-3 gap-x-4 gap-y-3.5 max-md:grid-cols-1">
              <Select
                label="Business country"
                options={COUNTRY_OPTIONS}
                value={state.country}
                onChange={({ target }) => patch(countryChoice(target.value))}
              />
              <p className="text-xs leading-snug text-muted max-md:order-none md:order-1 md:col-span-3 md:-mt-2">
                Currency is selected from the business country. You can change it below.
              </p>
              <Input
                {...field('storeName')}
                label="Business name"
                placeholder={PLACEHOLDERS[type.id]}
                autoComplete="organization"
                autoFocus
                className="md:col-span-2"
              />
              <Input {...field('branchName')} label="Branch / location" className="md:order-2" />
              <Select
                label="Currency"
                options={currencyOptions()}
                value={state.currency}
                onChange={({ target }) => patch({ currency: target.value })}
                className="md:order-2"
              />
              <Input
                {...field('address')}
                label="Shop address"
                autoComplete="street-address"
                className="md:order-2"
              />
              <Input
                {...field('phone')}
                label="Shop phone"
                type="tel"
                autoComplete="tel"
                className="md:order-2"
              />
              <Input
                {...field('dealerCode')}
                label="Dealer code (optional)"
                placeholder="Code supplied by your dealer"
                onChange={({ target }) => patch({ dealerCode: target.value.toUpperCase() })}
                className="md:order-2"
              />
              <Input
                {...field('taxRate')}
                label="Default tax rate"
                type="number"
                step="0.001"
                min={0}
                max={100}
                suffix="%"
                error={isTaxValid ? null : 'Tax rate must be between 0 and 100.'}
                hint="Applied to items that do not carry their own rate."
                className="md:order-2"
              />
            </div>
            <Switch
              label="Start with a sample catalogue"
              hint={sampleHint(type.id)}
              checked={state.seedDemo}
              onChange={(seedDemo) => patch({ seedDemo })}
            />
            <dl className="grid gap-y-2 divide-line border-t border-line pt-3.5 text-sm sm:grid-cols-2 sm:divide-x sm:*:first:pr-6 sm:*:last:pl-6">
              <SummaryRow label="Business type" value={type.label} />
              <SummaryRow label="Owner" value={owner?.name || owner?.email || 'Owner'} />
            </dl>
          </div>
        </div>
      </div>
      <footer className="mx-auto w-full max-w-4xl px-4 pt-2 pb-5 sm:px-6">
        {state.creationError && <ErrorLine>{state.creationError}</ErrorLine>}
        <div className="flex items-center justify-center gap-3 pt-2">
          <Button size="lg" icon="chevronLeft" disabled={creating} onClick={() => flow.go('mode')}>
            Back
          </Button>
          <Button
            type="submit"
            variant="primary"
            size="lg"
            iconRight="arrowRight"
            className="max-sm:flex-1 sm:min-w-52"
            disabled={!ready}
            loading={creating}
          >
            Continue
          </Button>
        </div>
      </footer>
    </Form>
  );
}
