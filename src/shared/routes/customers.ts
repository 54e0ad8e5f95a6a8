// Routes for customers (loyalty members).
import type { Call } from './call';

export type MemberTier = 'standard' | 'silver' | 'gold';

export interface Customer {
  id: string;
  name: string;
  phone: string | null;
  email: string | null;
  /** Loyalty points: one for each whole unit of money spent. */
  points: number;
  tier: MemberTier;
  totalSpend: number;
  createdAt: number;
}

export interface CustomerInput {
  name: string;
  phone?: string | null;
  email?: string | null;
}

export interface CustomersRoutes {
  'customers:search': Call<{ query?: string } | null, Customer[]>;
  'customers:list': Call<null, Customer[]>;
  'customers:create': Call<CustomerInput, Customer>;
}
