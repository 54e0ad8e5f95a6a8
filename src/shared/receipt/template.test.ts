import { describe, expect, it } from 'vitest';
import { TEMPLATE_PRESETS } from './presets';
import { DEFAULT_TEMPLATE, normalizeTemplate, paperWidthMm, SLIP_TEMPLATE } from './template';

describe('normalising a bill design', () => {
  it('fills in a partial design from its preset', () => {
    expect(normalizeTemplate(undefined)).toEqual(DEFAULT_TEMPLATE);
    expect(normalizeTemplate('slip')).toEqual(DEFAULT_TEMPLATE);
    expect(normalizeTemplate({ preset: 'slip' })).toEqual(SLIP_TEMPLATE);
    const slip = normalizeTemplate({ preset: 'slip', show: { logo: false }, labels: null });
    expect(slip.show).toEqual({ ...SLIP_TEMPLATE.show, logo: false });
    expect(slip.labels).toEqual(SLIP_TEMPLATE.labels);
  });

  it('returns a copy, so that callers cannot mutate the defaults', () => {
    const design = normalizeTemplate(undefined);
    design.show.logo = false;
    design.labels.title = 'Changed';
    expect(normalizeTemplate(undefined)).toMatchObject({
      show: { logo: true },
      labels: { title: 'Invoice' },
    });
  });

  it.each([
    [{ accent: 'red' }, { accent: '#000000' }],
    [{ accent: '#ABC12' }, { accent: '#ABC12' }],
    [{ ink: '#111}</style>' }, { ink: '#111111' }],
    [{ baseSize: '20' }, { baseSize: 13 }],
    [{ preset: 'slip', baseSize: Number.NaN }, { baseSize: 11 }],
    [
      { logoSize: 200, later: [1] },
      { logoSize: 200, later: [1] },
    ],
  ])('normalises %o to %o', (raw, expected) => {
    expect(normalizeTemplate(raw)).toMatchObject(expected);
  });

  it('leaves the built-in designs unchanged', () => {
    expect(TEMPLATE_PRESETS).toHaveLength(10);
    for (const { id, template } of TEMPLATE_PRESETS) {
      expect(template.designId).toBe(id);
      expect(normalizeTemplate(template)).toEqual(template);
    }
  });
});

it('treats an unknown paper as an 80 mm roll', () => {
  expect(
    ['a4', 'thermal58', 'letter', 'constructor'].map((paper) => paperWidthMm({ paper })),
  ).toEqual([210, 58, 80, 80]);
});
