// The sample catalogue of each business type.
import type { BusinessType } from '@shared/business';
import { CARWASH } from './carwash';
import { CLINIC } from './clinic';
import { HARDWARE } from './hardware';
import { HOTEL } from './hotel';
import { JEWELLERY } from './jewellery';
import { PHARMACY } from './pharmacy';
import { PRINTING } from './printing';
import { RESTAURANT } from './restaurant';
import { RETAIL } from './retail';
import { STUDIO } from './studio';
import type { SampleCatalogue } from './types';

export const CATALOGUES: Readonly<Record<BusinessType, SampleCatalogue>> = {
  printing: PRINTING,
  jewellery: JEWELLERY,
  clinic: CLINIC,
  restaurant: RESTAURANT,
  retail: RETAIL,
  hardware: HARDWARE,
  studio: STUDIO,
  carwash: CARWASH,
  pharmacy: PHARMACY,
  hotel: HOTEL,
};
