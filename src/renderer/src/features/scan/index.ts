// Scanning with the camera.
export { BarcodeCameraModal, type BarcodeCameraModalProps } from './BarcodeCameraModal';
export { sharpness, snapshot } from './pictures';
export { ScannerModal, type ScannerModalProps } from './ScannerModal';
export { type CameraControls, useCamera } from './use-camera';
