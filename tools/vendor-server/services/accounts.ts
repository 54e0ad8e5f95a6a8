// Owner accounts: signing up and signing in with a password.
import { textOf } from '@shared/values';
import { getOwnerByEmail, type Owner, signIn } from '../auth';
import type { VendorDb } from '../db';
import { HttpError, textField } from '../http';
import { type Context, publicRoute, type Service } from '../router';
import { hashSecret, newId, verifySecret } from '../secrets';

/** An owner who signs up through Google has no password. */
export function createOwner(db: VendorDb, name: string, email: string, password?: string): Owner {
  const id = newId();
  const secret = password ? hashSecret(password) : null;
  db.run(
    'INSERT INTO owners (id, name, email, password_hash, password_salt) VALUES (?, ?, ?, ?, ?)',
    id,
    name,
    email,
    secret?.hash ?? null,
    secret?.salt ?? null,
  );
  return { id, name, email, phone: null, country: null };
}

export function requireEmail(value: unknown): string {
  const email = textField(value);
  if (!/^\S+@\S+$/.test(email)) throw new HttpError(400, 'Enter your email address.');
  return email;
}

/** Spaces count in a password, so it is not trimmed. */
const passwordOf = ({ password }: Context['body']): string => textOf(password);

function signUp({ db, body }: Context) {
  const name = textField(body.name);
  if (name.length < 2) throw new HttpError(400, 'Enter your name.');
  const email = requireEmail(body.email);
  const password = passwordOf(body);
  if (password.length < 8) throw new HttpError(400, 'Choose a password of at least 8 characters.');
  if (getOwnerByEmail(db, email)) {
    throw new HttpError(409, 'This email address already has an account. Sign in instead.');
  }
  return signIn(db, createOwner(db, name, email, password));
}

function logIn({ db, body }: Context) {
  const email = textField(body.email);
  const owner = getOwnerByEmail(db, email);
  const stored = db.get<{ hash: string | null; salt: string | null }>(
    'SELECT password_hash AS hash, password_salt AS salt FROM owners WHERE email = ?',
    email,
  );
  if (!owner || !verifySecret(passwordOf(body), stored?.hash, stored?.salt)) {
    throw new HttpError(401, 'Email or password is incorrect.');
  }
  return signIn(db, owner);
}

export const accounts: Service = {
  routes: [
    publicRoute('POST /v1/owner/signup', signUp),
    publicRoute('POST /v1/owner/login', logIn),
  ],
};
