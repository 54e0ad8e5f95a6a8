// The object of a picture, and its shadow on the floor.
import type { ComponentType } from 'react';
import { cup } from './Cup';
import { Bake, Bowl, Plate, Toast } from './food';
import { Bag, Bottle, Can, Carton, Spray, Tin } from './packs';
import { type DrawingProps, oval } from './paint';
import type { Vessel } from './recipes';
import { Bulb, Camera, Car, Frame, Hammer, Plank, Spool, Tool } from './wares';

const DRAWINGS: Readonly<Record<Vessel, ComponentType<DrawingProps>>> = {
  tallGlass: cup('tallGlass'),
  icedGlass: cup('icedGlass'),
  mug: cup('mug'),
  espresso: cup('espresso'),
  teacup: cup('teacup'),
  bottle: Bottle,
  can: Can,
  plate: Plate,
  bowl: Bowl,
  toast: Toast,
  bake: Bake,
  bag: Bag,
  camera: Camera,
  frame: Frame,
  spray: Spray,
  car: Car,
  tool: Tool,
  hammer: Hammer,
  tin: Tin,
  plank: Plank,
  spool: Spool,
  carton: Carton,
  bulb: Bulb,
};

export function Scene(props: Omit<DrawingProps, 'contents'>) {
  const Drawing = DRAWINGS[props.recipe.vessel];
  return <Drawing {...props} contents={props.recipe.bands[0]} />;
}

const WIDE: ReadonlySet<Vessel> = new Set<Vessel>(['car', 'plank', 'carton', 'frame']);
const FOOT: Partial<Record<Vessel, number>> = { plate: 84, toast: 92 };

export function Contact({ vessel }: { vessel: Vessel }) {
  const y = FOOT[vessel] ?? 96;
  const r = WIDE.has(vessel) ? 36 : 26;
  return (
    <>
      <path d={oval(63, y, r * 1.25, r * 0.24)} fill="#3A2A1C" opacity={0.1} />
      <path d={oval(61.5, y, r * 0.82, r * 0.15)} fill="#2A1B10" opacity={0.2} />
    </>
  );
}
