// SVG primitives shared by the drawings, which use a 120 × 120 view box lit from the left.
import type { ComponentType, ReactNode } from 'react';
import { C, DARK, LIGHT, shade } from './colours';
import type { ArtRecipe } from './goods';

export interface DrawingProps {
  /** A unique prefix for gradient ids, which are global to the page. */
  id: string;
  recipe: ArtRecipe;
  /** The recipe's first colour. Most drawings use no other. */
  contents: string;
  seed: number;
}

export function box(x: number, y: number, width: number, height: number, r = 0): string {
  const [w, h] = [width - 2 * r, height - 2 * r];
  const corner = (dx: number, dy: number) => `a${r} ${r} 0 0 1 ${dx} ${dy}`;
  return `M${x + r} ${y}h${w}${corner(r, r)}v${h}${corner(-r, r)}h${-w}${corner(-r, -r)}v${-h}${corner(r, -r)}z`;
}

export const oval = (x: number, y: number, rx: number, ry = rx) =>
  `M${x - rx} ${y}a${rx} ${ry} 0 1 0 ${2 * rx} 0a${rx} ${ry} 0 1 0 ${-2 * rx} 0z`;

/**
 * The translucent gradient that every `Solid` lays over its fill. A gradient per colour would
 * look the same but double the number of DOM nodes in the product grid.
 */
export function Lights({ id }: { id: string }) {
  return (
    <linearGradient id={`${id}-light`}>
      <stop stopColor={DARK} stopOpacity={0.28} />
      <stop offset={0.14} stopColor={DARK} stopOpacity={0.06} />
      <stop offset={0.3} stopColor={LIGHT} stopOpacity={0.36} />
      <stop offset={0.6} stopColor={LIGHT} stopOpacity={0} />
      <stop offset={0.6} stopColor={DARK} stopOpacity={0} />
      <stop offset={0.93} stopColor={DARK} stopOpacity={0.3} />
      <stop offset={1} stopColor={LIGHT} stopOpacity={0.2} />
    </linearGradient>
  );
}

interface SolidProps {
  id: string;
  d: string;
  fill: string;
  /** Labels or contents, drawn between the fill and the lighting gradient. */
  children?: ReactNode;
}

export function Solid({ id, d, fill, children }: SolidProps) {
  return (
    <>
      <path d={d} fill={fill} />
      {children}
      <path d={d} fill={`url(#${id}-light)`} />
    </>
  );
}

/** A white highlight on a glossy surface. */
export function Shine({ d, opacity }: { d: string; opacity: number }) {
  return <path d={d} fill="#FFFFFF" opacity={opacity} />;
}

export function Leaf({ x, y, length }: { x: number; y: number; length: number }) {
  return (
    <g transform={`translate(${x} ${y}) scale(${length / 20})`}>
      <path d="M0 0C2-9 13-12 20-5C17 3 6 6 0 0Z" fill={C.leaf} />
      <path d="M1 0Q9-1 16-4" fill="none" stroke="#FFFFFF" strokeWidth={1} opacity={0.4} />
    </g>
  );
}

export function Berry({ x, y }: { x: number; y: number }) {
  return (
    <>
      <path d={oval(x, y, 4.6)} fill={C.berry} />
      <Shine d={oval(x - 1.4, y - 1.6, 1.6)} opacity={0.6} />
    </>
  );
}

export const STALK = '#7A5A34';

/** Draws an item twice, one behind the other. The item must be centred on the origin. */
export const pair = (Item: ComponentType<DrawingProps>) => (props: DrawingProps) => (
  <>
    <g transform="translate(79 67) scale(0.84)">
      <Item {...props} contents={shade(props.contents, 0.1)} />
    </g>
    <g transform="translate(46 70)">
      <Item {...props} />
    </g>
  </>
);
