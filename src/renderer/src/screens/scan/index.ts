// Reading goods with the camera.
export { BarcodeCameraModal, type BarcodeCameraModalProps } from './BarcodeCameraModal';
export { ScannerModal, type ScannerModalProps } from './ScannerModal';
