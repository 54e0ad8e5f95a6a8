// The built-in layouts, each with a sketch of its paper.
import { TEMPLATE_PRESETS } from '@shared/receipt/presets';
import { paperWidthMm, type ReceiptTemplate } from '@shared/receipt/template';
import { ChoiceCard, Icon, SettingsCard } from '../../../ui';
import { Group } from './controls';
import { switchLayout } from './switch-layout';
import type { DesignProps } from './use-design';

/**
 * The first word of each pair is compared with a layout's `preset`, and the second is the heading
 * shown above the matching cards. The groups appear in this order.
 */
const KINDS = [
  ['invoice', 'Invoice templates'],
  ['slip', 'Thermal slip templates'],
] as const;

/**
 * Choosing a card sends a complete new template to `onChange`. `switchLayout` builds it from the
 * current design and the chosen layout, so the shop's wording is carried over. Nothing is stored
 * at this point.
 */
export function LayoutCard({ template, onChange }: DesignProps) {
  // An empty or absent `designId` falls back to the preset's name, which then has to equal a
  // layout's id for a card to be marked. Editing other fields copies `designId` along, so the card
  // stays marked after the design is adjusted.
  const activeId = template.designId || template.preset;
  return (
    <SettingsCard
      title="Start from a layout"
      description="Five invoice designs and five thermal designs. Choose one, then edit the logo, wording, colours and visible fields below."
    >
      {KINDS.map(([kind, title]) => {
        // The number in the group's title is counted from this list, while the card's description
        // spells its numbers out and has to be edited by hand when a layout is added.
        const layouts = TEMPLATE_PRESETS.filter((layout) => layout.template.preset === kind);
        return (
          <Group key={kind} title={`${title} · ${layouts.length}`}>
            {layouts.map(({ id, label, hint, template: layout }) => (
              <ChoiceCard
                key={id}
                active={id === activeId}
                onClick={() => onChange(switchLayout(template, layout))}
                className="flex items-center gap-3 p-2 pr-3 text-muted aria-pressed:text-brand-ink"
              >
                <Sketch layout={layout} />
                <span className="min-w-0 flex-1">
                  <span className="flex items-center justify-between gap-2">
                    <span className="text-sm font-semibold text-ink">{label}</span>
                    {id === activeId && <Icon name="check" size={16} />}
                  </span>
                  <span className="block text-xs leading-snug">{hint}</span>
                </span>
              </ChoiceCard>
            ))}
          </Group>
        );
      })}
    </SettingsCard>
  );
}

/**
 * Lengths of dash and gap in the sketch's own units. `solid` maps to the SVG keyword that turns
 * dashing off. `none` has a dash of no length and a gap longer than the line, so nothing is drawn.
 */
const DASHES = { wave: '2 0.5', dotted: '0.7 1.3', dashed: '2.5 1.5', solid: 'none', none: '0 99' };

/** A thumbnail that shows the layout's paper width, heading, logo shape, dividers and barcode. */
function Sketch({ layout }: { layout: ReceiptTemplate }) {
  const { accent, ink, paperTint, divider, logoShape, logoPlacement, bold, show } = layout;
  // Half the paper's width, measured from x = 0 in the middle. The fixed 8 keeps narrow rolls
  // recognisable: 80 mm gives about 13.3, and 210 mm gives 22, which still fits the 23 units on
  // either side.
  const half = 8 + paperWidthMm(layout) / 15;
  const inner = half - 3.5;
  // The placement names the heading's side, so `right` puts the logo at the left edge. The logo is
  // 6 wide and the heading starts 8 from that edge, which leaves a gap of 2. In the centre, the
  // heading moves down to 12 because the logo ends at 10.
  const [logoX, headingX, headingY] = {
    right: [-inner, 8 - inner, 5],
    center: [-3, -inner / 2, 12],
    left: [inner - 6, -inner, 5],
  }[logoPlacement];
  return (
    <svg viewBox="-23 0 46 58" aria-hidden="true" className="h-14.5 w-11.5 shrink-0">
      <rect
        x={-half}
        y={0.5}
        width={half * 2}
        height={57}
        rx={2}
        fill={paperTint}
        className="stroke-muted/40"
      />
      <g fill={accent}>
        <rect
          x={logoX}
          y={4}
          width={6}
          height={6}
          rx={{ circle: 3, square: 1.5, bare: 0 }[logoShape]}
          opacity={0.45}
        />
        <rect x={headingX} y={headingY} width={inner} height={bold ? 3 : 2} />
      </g>
      <g stroke={ink}>
        <path d={`M${-inner} 19H${inner}M${inner - 8} 42h8`} />
        {[23, 30, 37].map((y) => (
          <path
            key={y}
            d={`M${-inner} ${y}H0M${inner - 4} ${y}h4`}
            strokeWidth={1.4}
            opacity={0.35}
          />
        ))}
        <path
          d={`M${-inner} 26.5H${inner}M${-inner} 33.5H${inner}`}
          strokeWidth={0.5}
          strokeDasharray={DASHES[divider]}
        />
        {show.barcode && (
          <path
            d="M-7 50h14"
            strokeWidth={5}
            strokeDasharray="1 0.7 0.5 0.7 1.5 0.7"
            opacity={0.7}
          />
        )}
      </g>
    </svg>
  );
}
