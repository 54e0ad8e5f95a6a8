// The settings that the scanner obeys, and how it works.

import { pct } from '@shared/words';
import { useId } from 'react';
import { FlagSwitch, saveSetting } from '../../features/settings';
import { Icon, type IconName, Notice, SettingsCard } from '../../ui';

export function RecognitionSettings({ threshold }: { threshold: number }) {
  const sliderId = useId();
  return (
    <SettingsCard title="Recognition settings">
      <FlagSwitch
        setting="visionEnabled"
        label="Camera capture on the register"
        hint="Shows the camera button beside the product search."
      />
      <FlagSwitch
        setting="visionAutoAdd"
        label="Add confident matches automatically"
        hint="Off means the scanner suggests and the cashier confirms."
      />
      <div>
        <div className="flex justify-between text-sm font-semibold">
          <label htmlFor={sliderId}>Match threshold</label>
          <span className="text-brand-ink">{pct(threshold)}</span>
        </div>
        <input
          id={sliderId}
          type="range"
          min={60}
          max={98}
          value={Math.round(threshold * 100)}
          onChange={({ target }) => saveSetting({ visionThreshold: target.valueAsNumber / 100 })}
          className="control h-11 w-full cursor-pointer rounded-field"
        />
        <p className="text-xs leading-snug text-muted">
          Higher is stricter: fewer wrong items added, more that the camera declines to identify.
          80–85% suits most shops.
        </p>
      </div>
    </SettingsCard>
  );
}

const LANES: readonly { icon: IconName; title: string; text: string }[] = [
  {
    icon: 'scan',
    title: 'Barcode first',
    text: "Anything with a printed barcode is read exactly and instantly. Nothing needs teaching — just put the code in the product's Barcode field.",
  },
  {
    icon: 'eye',
    title: 'Visual match',
    text: 'Each photo becomes a compact fingerprint of colour, edge structure and layout. A live frame is compared against every taught sample and the closest one wins, if it clears your threshold.',
  },
  {
    icon: 'type',
    title: 'Label reading',
    text: 'When neither lands, the scanner can read the printed text on the packaging and offer catalogue matches for you to confirm.',
  },
];

export function ExplanationCard() {
  return (
    <SettingsCard title="How the recognition works">
      <div className="grid flex-1 gap-5 sm:grid-cols-3">
        {LANES.map(({ icon, title, text }) => (
          <div key={title}>
            <h3 className="mb-1.5 flex items-center gap-2 text-sm font-bold">
              <Icon name={icon} size={17} className="text-brand-ink" />
              {title}
            </h3>
            <p className="text-sm leading-relaxed text-muted">{text}</p>
          </div>
        ))}
      </div>
      <Notice tone="info">
        All three run entirely on this computer. No image ever leaves the machine, and none of it
        needs an internet connection.
      </Notice>
    </SettingsCard>
  );
}
