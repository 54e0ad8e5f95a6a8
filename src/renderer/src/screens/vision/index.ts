// Teaching products to the camera.
export { VisionStudio } from './VisionStudio';
