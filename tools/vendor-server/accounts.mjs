// The owners' accounts: a password, a link by e-mail, or Google as far as it can be practised.
import { randomInt } from 'node:crypto';
import { digest, fits, hashSecret, newId, newKey } from './data.mjs';
import { page } from './page.mjs';
import { Refusal, serve } from './routes.mjs';

const MINUTE = 60_000;

const text = (value) => (typeof value === 'string' ? value.trim() : '');

const ownerView = ({ id, name, email, phone, country }) => ({ id, name, email, phone, country });

const findOwner = (data, email) =>
  data.owners.find((owner) => owner.email.toLowerCase() === email.toLowerCase());

function signIn(data, owner) {
  const token = newKey();
  data.tokens[digest(token)] = owner.id;
  return { token, owner: ownerView(owner) };
}

function createOwner(data, name, email, password) {
  const secret = password ? hashSecret(password) : null;
  const owner = {
    id: newId(),
    name,
    email,
    phone: null,
    country: null,
    password: secret,
    photo: null,
  };
  data.owners.push(owner);
  return owner;
}

serve('POST /v1/owner/signup', 'open', ({ data, body }) => {
  const name = text(body.name);
  const email = text(body.email);
  const password = typeof body.password === 'string' ? body.password : '';
  if (name.length < 2) throw new Refusal(400, 'Enter your name.');
  if (!/^\S+@\S+$/.test(email)) throw new Refusal(400, 'Enter your email address.');
  if (password.length < 8) throw new Refusal(400, 'Choose a password of at least 8 characters.');
  if (findOwner(data, email)) {
    throw new Refusal(409, 'This email address already has an account. Sign in instead.');
  }
  return signIn(data, createOwner(data, name, email, password));
});

serve('POST /v1/owner/login', 'open', ({ data, body }) => {
  const owner = findOwner(data, text(body.email));
  if (!owner || !fits(String(body.password), owner.password)) {
    throw new Refusal(401, 'Email or password is incorrect.');
  }
  return signIn(data, owner);
});

/**
 * Sign-ins that are finished elsewhere. They last some minutes, so they live in memory alone.
 * @type {Map<string, { email: string, name?: string, code?: string, device?: string,
 *   approved: boolean, expiresAt: number }>}
 */
const waits = new Map();

function openWait(minutes, details) {
  const poll = newKey();
  const wait = { email: '', approved: false, expiresAt: Date.now() + minutes * MINUTE, ...details };
  waits.set(poll, wait);
  return { poll, wait };
}

function requireWait(poll) {
  const wait = waits.get(poll);
  if (!wait || wait.expiresAt < Date.now()) {
    waits.delete(poll);
    throw new Refusal(410, 'This sign-in has expired. Start again.');
  }
  return wait;
}

const linkFor = (base, poll) => `${base}/sign-in/${poll}`;

function sendLink(base, poll, { email }) {
  console.log(`\nSign-in link for ${email}:\n${linkFor(base, poll)}\n`);
}

/** The owner's PIN is known from their own staff account, as a till reported it. */
function knowsPin(data, owner, pin) {
  return data.shops
    .filter(({ ownerId }) => ownerId === owner.id)
    .flatMap(({ id }) => data.copies[id]?.users ?? [])
    .filter(
      (user) =>
        user.role === 'owner' && text(user.email).toLowerCase() === owner.email.toLowerCase(),
    )
    .some((user) => fits(pin, { hash: user.pin_hash, salt: user.pin_salt }));
}

serve('POST /v1/auth/email/start', 'open', ({ data, body, base }) => {
  const owner = findOwner(data, text(body.email));
  if (!owner || !knowsPin(data, owner, text(body.pin))) {
    throw new Refusal(401, 'This email address and owner PIN do not belong together.');
  }
  const minutes = 15;
  const { poll, wait } = openWait(minutes, { email: owner.email, device: text(body.device) });
  sendLink(base, poll, wait);
  return { poll, email: owner.email, minutes, expiresAt: wait.expiresAt, delivery: 'console' };
});

serve('POST /v1/auth/email/resend', 'open', ({ body, base }) => {
  const wait = requireWait(body.poll);
  sendLink(base, body.poll, wait);
  return { email: wait.email, delivery: 'console' };
});

serve('POST /v1/auth/email/poll', 'open', ({ data, body }) => {
  const wait = requireWait(body.poll);
  const owner = findOwner(data, wait.email);
  return wait.approved && owner ? { ok: true, ...signIn(data, owner) } : { pending: true };
});

serve('GET /sign-in/:', 'open', ({ params: [poll] }) => {
  const { email, device } = requireWait(poll);
  return page(
    'Verify and sign in',
    `${device} asks to sign in as ${email}.`,
    [],
    'Verify and sign in',
  );
});

serve('POST /sign-in/:', 'open', ({ params: [poll] }) => {
  requireWait(poll).approved = true;
  return page('You are signed in', 'Go back to the till: it carries on by itself.');
});

serve('POST /v1/auth/google/start', 'open', ({ base }) => {
  const { poll, wait } = openWait(15, {});
  return { poll, expiresAt: wait.expiresAt, url: `${base}/google/${poll}` };
});

serve('GET /google/:', 'open', ({ params: [poll] }) => {
  requireWait(poll);
  const fields = [
    { name: 'name', label: 'Your name' },
    { name: 'email', label: 'Email address', type: 'email' },
  ];
  return page(
    'Sign in with a practice account',
    'This page stands where Google would ask who you are. Any address will do.',
    fields,
    'Continue',
  );
});

function newCode(wait) {
  wait.code = String(randomInt(100_000, 1_000_000));
  console.log(`\nSign-in code for ${wait.email}: ${wait.code}\n`);
}

serve('POST /google/:', 'open', ({ data, params: [poll], body }) => {
  const wait = requireWait(poll);
  wait.email = text(body.email);
  wait.name = text(body.name) || wait.email;
  if (findOwner(data, wait.email)) {
    wait.approved = true;
    return page('You are signed in', 'Go back to the till: it carries on by itself.');
  }
  newCode(wait);
  return page(
    wait.code,
    'Go back to the till and type this code there. You only need to do this once.',
  );
});

const codeStep = ({ email }) => ({ email, minutes: 10, delivery: 'console' });

serve('POST /v1/auth/google/poll', 'open', ({ data, body }) => {
  const wait = requireWait(body.poll);
  const owner = findOwner(data, wait.email);
  if (wait.approved && owner) return { ok: true, ...signIn(data, owner), created: false };
  return wait.code ? { otpRequired: true, ...codeStep(wait) } : { pending: true };
});

serve('POST /v1/auth/google/resend', 'open', ({ body }) => {
  const wait = requireWait(body.poll);
  newCode(wait);
  return codeStep(wait);
});

serve('POST /v1/auth/google/confirm', 'open', ({ data, body }) => {
  const wait = requireWait(body.poll);
  if (!wait.code || body.code !== wait.code) throw new Refusal(400, 'That code is not right.');
  waits.delete(body.poll);
  const known = findOwner(data, wait.email);
  const owner = known ?? createOwner(data, wait.name, wait.email, null);
  return { ok: true, ...signIn(data, owner), created: !known };
});

export { ownerView };
