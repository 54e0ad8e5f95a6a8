// The designer's panels for the visible blocks, the wording and the preview's sale.
import { useApp } from '../../../state';
import {
  type FieldChange,
  Input,
  Notice,
  Segmented,
  SettingsCard,
  SwitchRow,
  Textarea,
} from '../../../ui';
import { Group } from './controls';
import { LABEL_FIELDS, TOGGLE_GROUPS } from './design-options';
import type { DesignProps } from './use-design';
import type { PreviewSale } from './use-preview-sale';

/**
 * Flipping a switch copies both the template and its `show` object and replaces one flag. Flags
 * without a switch, such as `platformBranding`, are therefore kept as they were. `Boolean` turns
 * an absent flag into "off", so the switch has a definite state from the start.
 */
export function BlocksPanel({ template, onChange }: DesignProps) {
  const { show } = template;
  return (
    <SettingsCard
      title="What appears on the bill"
      description="Switch a line off and it disappears from the paper immediately. Totals are never invented — a line you hide is simply not printed."
    >
      {Object.entries(TOGGLE_GROUPS).map(([title, toggles]) => (
        <Group key={title} title={title}>
          {toggles.map(([key, label, hint]) => (
            <SwitchRow
              key={key}
              label={label}
              hint={hint}
              className="py-2!"
              checked={Boolean(show[key])}
              onChange={(on) => onChange({ ...template, show: { ...show, [key]: on } })}
            />
          ))}
        </Group>
      ))}
    </SettingsCard>
  );
}

/**
 * Edits two kinds of text: the words in the nested `labels` object, and three fields that sit
 * directly on the template. Clearing a field stores an empty string and doesn't remove the key.
 * `dir="auto"` takes the direction from the typed text, so a translation into Arabic runs right to
 * left.
 */
export function WordingPanel({ template, onChange }: DesignProps) {
  const { labels } = template;
  // Serves as a placeholder and isn't copied into the template, so a blank address field stays
  // blank in the design. Missing settings or an empty address lead to the fixed wording instead.
  const shopAddress = useApp((app) => app.settings?.address);
  // The fallback to an empty string matters because React treats an input whose value is undefined
  // as uncontrolled, and would warn once text is typed.
  const bind = (key: 'footerNote' | 'footerAddress' | 'taxNumber') => ({
    value: template[key] ?? '',
    onChange: ({ target }: FieldChange) => onChange({ ...template, [key]: target.value }),
  });
  return (
    <>
      <SettingsCard
        title="Every word on the bill"
        description="Rename anything — translate the bill, or call the total something your customers expect."
      >
        <div className="grid grid-cols-2 gap-3 *:first:col-span-full @lg:grid-cols-3">
          {LABEL_FIELDS.map(([key, label]) => (
            <Input
              key={key}
              label={label}
              dir="auto"
              value={labels[key] ?? ''}
              onChange={({ target }) =>
                onChange({ ...template, labels: { ...labels, [key]: target.value } })
              }
            />
          ))}
        </div>
      </SettingsCard>
      <SettingsCard title="Footer">
        <Input label="Thank-you line" dir="auto" {...bind('footerNote')} />
        <Input
          label="Address line under the shop name"
          dir="auto"
          placeholder={shopAddress || 'Leave blank to use the shop address'}
          hint="Leave blank and the address from Settings → Store is used."
          {...bind('footerAddress')}
        />
        <Input
          label="Tax / VAT registration number"
          hint="Printed in the header when the Tax number switch is on."
          {...bind('taxNumber')}
        />
      </SettingsCard>
    </>
  );
}

/**
 * The values match the two states of `source` in `usePreviewSale`, and `as const` keeps them
 * narrow enough for `setSource`.
 */
const SOURCES = [
  { value: 'sample', label: 'Example sale' },
  { value: 'real', label: 'My last sale' },
] as const;

/**
 * The choice and the typed example live in `usePreviewSale`, so the example's text survives a
 * switch to the last sale and back. The notice waits until the search for a last sale has ended,
 * as `hasNoSales` is false during loading. Address lines are trimmed and blank ones dropped there:
 * a customer name with "1 Road", an empty line and "Town" prints as three lines.
 */
export function SamplePanel({ sale }: { sale: PreviewSale }) {
  const { source, setSource, sample, hasNoSales } = sale;
  return (
    <SettingsCard
      title="What the preview shows"
      description="Design against made-up details, or against your last real sale to check a long item name fits."
    >
      <Segmented
        block
        aria-label="Sale in the preview"
        options={SOURCES}
        value={source}
        onChange={setSource}
      />
      {source === 'real' && hasNoSales && (
        <Notice tone="warn">No sales recorded yet — the example is shown instead.</Notice>
      )}
      {source === 'sample' && (
        <>
          <div className="grid grid-cols-2 gap-4">
            <Input label="Customer name" {...sample.field('customer')} />
            <Input label="Order number" {...sample.field('orderNo')} />
          </div>
          <Textarea label="Customer address" rows={3} {...sample.field('address')} />
          <Textarea label="Note on the bill" rows={2} {...sample.field('note')} />
        </>
      )}
    </SettingsCard>
  );
}
