// The drivers that a shop can choose from.
import type { DriverInfo } from '@shared/routes/terminal';
import type { Driver } from './driver';
import { ecrStxDriver } from './ecr-stx';
import { jsonLinesDriver } from './json-lines';

export const DRIVER_INFO: readonly DriverInfo[] = [
  {
    id: 'simulator',
    label: 'Simulator (no hardware)',
    detail:
      'Rehearse approvals and declines before a terminal is connected. Amounts ending .13 decline, .99 time out.',
    needsHardware: false,
  },
  {
    id: 'json_lines',
    label: 'JSON over TCP or serial',
    detail: 'Newline-delimited JSON. Used by most modern IP card terminals and payment bridges.',
    needsHardware: true,
  },
  {
    id: 'ecr_stx',
    label: 'Classic ECR (STX/ETX/LRC)',
    detail:
      'Pipe-delimited payload in STX framing — the traditional serial protocol on bank-supplied terminals.',
    needsHardware: true,
  },
];

/** The simulator isn't here, because it has no transport. */
const DRIVERS = new Map([
  ['json_lines', jsonLinesDriver],
  ['ecr_stx', ecrStxDriver],
]);

export function driverFor(id: string): Driver {
  const driver = DRIVERS.get(id);
  if (!driver) throw new Error(`No driver named "${id}" is registered.`);
  return driver;
}
