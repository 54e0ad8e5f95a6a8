// Remembers, across restarts, that the owner signed out of the online account on this till.
import { readLocal, writeLocal } from '../lib/storage';

const KEY = 'pelluvo.accountSignedOut';

export const ownerSignedOut = (): boolean => readLocal(KEY) === '1';

export const setOwnerSignedOut = (on: boolean): void => writeLocal(KEY, on ? '1' : null);
