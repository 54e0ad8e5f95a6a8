// Labels and form fields for spaces (tables, rooms, studios, bays), shared by the floor and the hotel.

export * from './FeatureFields';
export * from './labels';
export * from './PartySize';
export * from './PricingFields';
export * from './room';
export * from './Stepper';
