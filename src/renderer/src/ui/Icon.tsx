// One icon of the window's set.
import { ICONS, type IconName } from './icons';

export interface IconProps {
  name: IconName;
  size?: number;
  strokeWidth?: number;
  className?: string;
}

/** Hidden from screen readers; the surrounding control provides the accessible name. */
export function Icon({ name, size = 18, strokeWidth = 1.9, className }: IconProps) {
  const Drawing = ICONS[name];
  return (
    <Drawing
      size={size}
      strokeWidth={strokeWidth}
      className={className ? `shrink-0 ${className}` : 'shrink-0'}
      aria-hidden="true"
    />
  );
}
