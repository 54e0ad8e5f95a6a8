// Converts between the stored settings and the texts of the store tab's form.
import type { Settings } from '@shared/routes/settings';

const FORM_KEYS = [
  'storeName',
  'branchName',
  'terminalName',
  'address',
  'phone',
  'currency',
  'currencySymbol',
  'taxLabel',
  'taxRate',
  'taxNumberLabel',
  'taxNumber',
  'serviceCharge',
  'tipPresets',
  'receiptFooter',
  'autoLockMinutes',
] as const;

type FormKey = (typeof FORM_KEYS)[number];

export type StoreForm = Record<FormKey, string>;
export type StoreSettingsPatch = Required<Pick<Settings, FormKey>>;

const toText = (value: unknown): string =>
  Array.isArray(value) ? value.join(', ') : String(value ?? '');

export function toStoreForm(settings: Partial<Settings> | null): StoreForm {
  return Object.fromEntries(FORM_KEYS.map((key) => [key, toText(settings?.[key])])) as StoreForm;
}

export function toStorePatch(form: StoreForm): StoreSettingsPatch {
  return {
    ...form,
    taxNumber: form.taxNumber.trim(),
    taxNumberLabel: form.taxNumberLabel.trim(),
    taxRate: Number(form.taxRate) || 0,
    serviceCharge: Number(form.serviceCharge) || 0,
    autoLockMinutes: Number(form.autoLockMinutes) || 0,
    tipPresets: form.tipPresets
      .split(',')
      .map(Number)
      .filter((percent) => Number.isFinite(percent) && percent >= 0),
  };
}
