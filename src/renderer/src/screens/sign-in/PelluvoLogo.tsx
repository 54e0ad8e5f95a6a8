// The Pelluvo logo as inline SVG.
import { useId } from 'react';

export interface PelluvoLogoProps {
  className?: string;
  title?: string;
}

export function PelluvoLogo({ className, title = 'Pelluvo' }: PelluvoLogoProps) {
  // Gradient ids are global: with a shared id, unmounting one logo would blank the other.
  const gradientId = `pelluvo-${useId().replace(/[^\w-]/g, '')}`;
  return (
    <svg viewBox="0 0 48 48" role="img" aria-label={title} className={className}>
      <defs>
        <linearGradient id={gradientId} x1="0" y1="0" x2="1" y2="1">
          <stop offset="0" stopColor="#3ddc97" />
          <stop offset="1" stopColor="#0b6b46" />
        </linearGradient>
      </defs>
      <rect width="48" height="48" rx="14" fill={`url(#${gradientId})`} />
      <g fill="none" stroke="#fff" strokeWidth="5.4" strokeLinecap="round" strokeLinejoin="round">
        <path d="M17 36V14.5h8.4a7.4 7.4 0 0 1 0 14.8h-1.2" />
        <path d="M33.2 35.6h.01" />
      </g>
    </svg>
  );
}
