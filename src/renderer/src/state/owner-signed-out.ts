// A flag that survives a restart: the owner has left the online account, so the chooser opens.
import { readLocal, writeLocal } from '../lib/storage';

const KEY = 'pelluvo.accountSignedOut';

export const ownerSignedOut = (): boolean => readLocal(KEY) === '1';

export const setOwnerSignedOut = (on: boolean): void => writeLocal(KEY, on ? '1' : null);
