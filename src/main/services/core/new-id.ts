// Ids of new rows. Tills create them without asking each other, so they must be random.
import { randomUUID } from 'node:crypto';

export const newId = (): string => randomUUID();
