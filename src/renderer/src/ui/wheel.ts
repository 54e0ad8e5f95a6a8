// Mouse-wheel support for rows that scroll sideways without a scrollbar.
import type { WheelEvent } from 'react';

export function scrollSideways({ currentTarget, deltaX, deltaY }: WheelEvent): void {
  if (!deltaX) currentTarget.scrollLeft += deltaY;
}
