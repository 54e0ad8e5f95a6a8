// Routes for loading the sample catalogue and for clearing practice sales.
import type { Call } from './call';

export interface Seeded {
  categories: number;
  products: number;
}

export interface SeedRoutes {
  'setup:seed': Call<{ businessType: string }, Seeded>;
  'setup:hasCatalogue': Call<null, boolean>;
  'setup:resetTransactions': Call<null, void>;
}
