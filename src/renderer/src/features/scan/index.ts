// Scanning and recognising products with the camera.
export { BarcodeCameraModal } from './BarcodeCameraModal';
export { CameraChooser, CameraView, Thumbnail } from './CameraView';
export { embed } from './describe';
export { describeFromUrl, describeVariantsFromUrl, indexCataloguePhoto } from './photo-index';
export { SHARPNESS_FLOOR, sharpness, snapshot } from './pictures';
export { ScannerModal } from './ScannerModal';
export { type CameraControls, useCamera } from './use-camera';
