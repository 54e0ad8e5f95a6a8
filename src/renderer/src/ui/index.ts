// The controls kit: every screen is built from these.
export * from './AmountRow';
export * from './Avatar';
export * from './Breadcrumbs';
export * from './Button';
export * from './brands';
export * from './Card';
export * from './Chip';
export { Meter } from './charts/bars';
export * from './choices';
export { cx } from './cx';
export * from './DataTable';
export * from './DateField';
export * from './DateRange';
export * from './Drawer';
export { plainNumber } from './decimal-sign';
export * from './display';
export * from './ErrorBoundary';
export * from './Fold';
export * from './Form';
export * from './FormButtons';
export {
  type FieldChange,
  Input,
  type InputProps,
  Select,
  type SelectProps,
  Textarea,
} from './fields';
export { type NoticeKind, type UiHost, UiProvider } from './host';
export * from './Icon';
export type { IconName } from './icons';
export { Loaded, LoadFailed, LoadingNote, type LoadState, SkeletonRows } from './Loaded';
export * from './lazy-view';
export { Modal } from './Modal';
export * from './motion';
export * from './Notice';
export * from './NumberField';
export * from './NumberPad';
export { rememberPlace, takesKeys, useOverlayPresence } from './overlays';
export * from './Page';
export * from './PageHeader';
export * from './PageLink';
export * from './Pager';
export * from './Panel';
export * from './PhotoPicker';
export * from './PinDots';
export { isTouching, REACTION_MS } from './press';
export * from './QrCode';
export * from './SearchField';
export * from './SecretInput';
export * from './SettingsCard';
export * from './Stat';
export * from './Strip';
export { isField, useScan } from './scanner';
export { scrollSideways } from './wheel';
