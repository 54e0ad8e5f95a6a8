// The floor plan page.
export { FloorPlan } from './FloorPlan';
