// The drivers that a shop can choose from.
import type { DriverId, DriverInfo } from '@shared/routes/terminal';
import type { Driver } from './driver';
import { ecrStxDriver } from './ecr-stx';
import { jsonLinesDriver } from './json-lines';

interface Entry {
  label: string;
  detail: string;
  /** Null for the simulator, which has no transport. */
  driver: Driver | null;
}

const DRIVERS: Record<DriverId, Entry> = {
  simulator: {
    label: 'Simulator (no hardware)',
    detail:
      'Rehearse approvals and declines before a terminal is connected. Amounts ending .13 decline, .99 time out.',
    driver: null,
  },
  json_lines: {
    label: 'JSON over TCP or serial',
    detail: 'Newline-delimited JSON. Used by most modern IP card terminals and payment bridges.',
    driver: jsonLinesDriver,
  },
  ecr_stx: {
    label: 'Classic ECR (STX/ETX/LRC)',
    detail:
      'Pipe-delimited payload in STX framing — the traditional serial protocol on bank-supplied terminals.',
    driver: ecrStxDriver,
  },
};

export const DRIVER_INFO: readonly DriverInfo[] = Object.entries(DRIVERS).map(
  ([id, { label, detail, driver }]) => ({
    id: id as DriverId,
    label,
    detail,
    needsHardware: driver !== null,
  }),
);

export function driverFor(id: string): Driver {
  const driver = Object.hasOwn(DRIVERS, id) && DRIVERS[id as DriverId].driver;
  if (!driver) throw new Error(`No driver named "${id}" is registered.`);
  return driver;
}
