// Labels and form fields for spaces (tables, rooms, studios, bays), shared by the floor and the hotel.
export * from './controls';
export * from './FeatureFields';
export * from './FormButtons';
export * from './labels';
export * from './PricingFields';
export * from './panels';
export * from './room';
