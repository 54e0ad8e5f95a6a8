// The designer's first panel: the layout, the paper, its colours and the logo.
import { normalizeTemplate, type ReceiptTemplate } from '@shared/receipt/template';
import { type FieldChange, SegmentedField, Select, SettingsCard, SwitchRow } from '../../../ui';
import { ShopLogoPicker } from '../ShopLogoPicker';
import { Colour, Range } from './controls';
import { DIVIDERS, FONTS, LOGO_PLACEMENTS, LOGO_SHAPES, PAPERS } from './design-options';
import { LayoutCard } from './LayoutCard';
import type { DesignProps } from './use-design';

const TWO_COLUMNS = 'grid gap-x-4 gap-y-3 @lg:grid-cols-2';

/**
 * Holds no state of its own: each field reads from `template` and answers an edit with a complete
 * new template. The logo picker is different, as it gets no `onChange` and the picture doesn't
 * pass through the template here. It knows two shapes, so a `bare` logo is shown there as a
 * circle.
 */
export function PaperPanel({ template, onChange }: DesignProps) {
  // Used just for the colours that the bill really prints. The fields keep the raw text from
  // `template`, because a normalized value would overwrite a half-typed colour such as "#1" while
  // the user is still typing.
  const printed = normalizeTemplate(template);
  // Ties the setter's type to the field, so `bind('baseSize')` fits a slider that reports numbers.
  // The two switches take its `onChange` alone, because they expect `checked` instead of `value`.
  const bind = <Key extends keyof ReceiptTemplate>(key: Key) => ({
    value: template[key],
    // The copy starts from the template of this render. Two calls from one event would both start
    // there, and the second would discard the first one's field, so a change to several fields
    // belongs in one call.
    onChange: (value: ReceiptTemplate[Key]) => onChange({ ...template, [key]: value }),
  });
  // For selects, which report a change event instead of the value. The event's text is a plain
  // string that the compiler doesn't match to the field, so the typed option lists are what keep
  // the stored value valid.
  const bindSelect = (key: 'paper' | 'font' | 'divider') => ({
    value: template[key],
    onChange: ({ target }: FieldChange) => onChange({ ...template, [key]: target.value }),
  });

  return (
    <>
      <LayoutCard template={template} onChange={onChange} />
      <SettingsCard title="Paper">
        <div className={TWO_COLUMNS}>
          <Select label="Size" options={PAPERS} {...bindSelect('paper')} />
          <Select label="Typeface" options={FONTS} {...bindSelect('font')} />
          <Range label="Text size" suffix="px" min={8} max={20} step={0.5} {...bind('baseSize')} />
          <Range label="Page margin" suffix="mm" min={2} max={20} {...bind('marginMm')} />
          <Select label="Divider between items" options={DIVIDERS} {...bindSelect('divider')} />
          <Range label="Copies printed per sale" min={1} max={3} {...bind('copies')} />
        </div>
        <div className="grid gap-x-4 gap-y-2 @lg:grid-cols-3">
          <Colour label="Heading ink" printed={printed.accent} {...bind('accent')} />
          <Colour label="Body ink" printed={printed.ink} {...bind('ink')} />
          <Colour label="Paper tint" printed={printed.paperTint} {...bind('paperTint')} />
          <p className="col-span-full text-xs leading-snug text-muted">
            Thermal printers only print black. Colours are for sheet printers and the PDF copy.
          </p>
        </div>
        <div className={TWO_COLUMNS}>
          <SwitchRow
            label="Heavy headings"
            checked={template.bold}
            onChange={bind('bold').onChange}
          />
          <SwitchRow
            label="Headings in CAPITALS"
            checked={template.uppercaseHeadings}
            onChange={bind('uppercaseHeadings').onChange}
          />
        </div>
      </SettingsCard>
      <SettingsCard title="Logo">
        <ShopLogoPicker
          shape={template.logoShape === 'square' ? 'square' : 'circle'}
          size={92}
          label="Shop logo"
          hint="PNG with a transparent background prints best. Pictures over 200 KB are compressed automatically."
          messages={{
            shared: 'Your receipts, admin panel, business screens and other tills use it now.',
            localSubject: 'Logo',
            failure: 'Could not save the logo.',
          }}
        />
        <div className="grid gap-x-4 gap-y-3 @2xl:grid-cols-2">
          <SegmentedField label="Shape" options={LOGO_SHAPES} {...bind('logoShape')} />
          <SegmentedField label="Placement" options={LOGO_PLACEMENTS} {...bind('logoPlacement')} />
        </div>
        <Range label="Logo size" suffix="px" min={30} max={160} step={2} {...bind('logoSize')} />
      </SettingsCard>
    </>
  );
}
