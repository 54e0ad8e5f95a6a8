// The hardware tab: this till's receipt printer and camera.
import { CardGrid } from '../../../ui';
import { CameraSettings } from './CameraSettings';
import { PrinterSettings } from './PrinterSettings';

export function HardwareSettings() {
  return (
    <CardGrid>
      <PrinterSettings />
      <CameraSettings />
    </CardGrid>
  );
}
