// The way from a signed-in owner to an open register, step by step.

import type { BusinessType } from '@shared/business';
import type { OwnerAccount, OwnerShop } from '@shared/routes/account';
import { useEffect, useRef, useState } from 'react';
import { api } from '../../lib/api';
import { findCountry } from '../../lib/countries';
import { findCurrency } from '../../lib/currencies';
import { toast } from '../../state';
import { rememberPinLength } from '../sign-in';
import type { SignedInOwner } from './account-sign-in';
import { startBusiness } from './start-business';

export type Step = 'account' | 'choose' | 'mode' | 'store' | 'owner' | 'opening';
export type Path = 'new' | 'existing';

export const STEPS: Readonly<Record<Path, readonly Step[]>> = {
  new: ['account', 'mode', 'store', 'owner', 'opening'],
  existing: ['account', 'choose', 'owner', 'opening'],
};

export interface OnboardingState {
  step: Step;
  path: Path;
  /** Where the last move went: 1 forward, -1 back. */
  dir: 1 | -1;
  owner: OwnerAccount | null;
  shops: readonly OwnerShop[];
  /** The id of the business being linked. */
  connecting: string | null;
  businessType: BusinessType | null;
  storeName: string;
  branchName: string;
  address: string;
  phone: string;
  currency: string;
  country: string;
  dealerCode: string;
  taxRate: string;
  seedDemo: boolean;
  ownerPin: string;
  ownerPinAgain: string;
  openingError: string | null;
  /** The new business is on its way; `creationError` says why it did not come to be. */
  creating: boolean;
  creationError: string | null;
  registeringOwner: boolean;
}

const START: OnboardingState = {
  step: 'account',
  path: 'new',
  dir: 1,
  owner: null,
  shops: [],
  connecting: null,
  businessType: null,
  storeName: '',
  branchName: 'Main Branch',
  address: '',
  phone: '',
  currency: 'LKR',
  country: 'LK',
  dealerCode: '',
  taxRate: '0',
  seedDemo: true,
  ownerPin: '',
  ownerPinAgain: '',
  openingError: null,
  creating: false,
  creationError: null,
  registeringOwner: false,
};

/** Its currency follows the country, until the owner says otherwise. */
export function countryChoice(code: string): Partial<OnboardingState> {
  const country = findCountry(code);
  return country ? { country: country.code, currency: country.currency } : {};
}

function move(state: OnboardingState, step: Step, path = state.path): OnboardingState {
  // By the path being left: a step that is not on it lies behind.
  const places = STEPS[state.path];
  const forward = places.indexOf(step) >= places.indexOf(state.step);
  return { ...state, step, path, dir: forward ? 1 : -1 };
}

export function useOnboarding() {
  const [state, setState] = useState(START);
  // What a request sends is read when it leaves: several steps may have passed since the last drawing.
  const latest = useRef(state);
  const update = (change: (now: OnboardingState) => OnboardingState) => {
    latest.current = change(latest.current);
    setState(latest.current);
  };
  const patch = (changes: Partial<OnboardingState>) => update((now) => ({ ...now, ...changes }));
  const go = (step: Step, path?: Path) => update((now) => move(now, step, path));

  async function signedIn({ owner, pin }: Pick<SignedInOwner, 'owner' | 'pin'>): Promise<void> {
    patch({ owner, ...countryChoice(owner.country ?? '') });
    if (pin) patch({ ownerPin: pin, ownerPinAgain: pin });
    try {
      const { shops } = await api.account.me();
      const next = shops.length > 0 ? 'choose' : 'mode';
      patch({ shops, step: next, path: next === 'choose' ? 'existing' : 'new', dir: 1 });
    } catch (error) {
      toast.error(
        'You are signed in, but your businesses could not be loaded.',
        (error as Error).message,
      );
    }
  }

  /** Puts the owner into the business that the till is linked to, and the register on the screen. */
  async function openRegister(): Promise<void> {
    patch({ openingError: null });
    try {
      const { ownerPin, branchName, address, phone, currency, taxRate, seedDemo } = latest.current;
      const result = await api.setup.owner({
        ownerPin: ownerPin || undefined,
        branchName: branchName.trim(),
        address: address.trim(),
        phone: phone.trim(),
        currency,
        currencySymbol: findCurrency(currency)?.symbol ?? currency,
        taxRate: Number(taxRate) || 0,
        seedDemo,
      });
      if (!result.ok) throw new Error(result.error);
      // Else the pad would take a longer PIN's first four digits for the whole, and refuse them.
      if (ownerPin) rememberPinLength(result.session.user.id, ownerPin.length);
      await startBusiness(result.session);
    } catch (error) {
      patch({ openingError: (error as Error).message });
      throw error;
    }
  }

  async function linkShop({ id }: OwnerShop): Promise<void> {
    // A second link is refused, and must not pass for the end of the first.
    patch({ connecting: latest.current.connecting ?? id });
    try {
      const { shop } = await api.account.connect(id);
      const settings = await api.settings.get();
      const isSetUp = settings.onboarded === 1;
      patch({
        currency: isSetUp ? settings.currency : shop.currency,
        step: isSetUp ? 'opening' : 'owner',
      });
      if (isSetUp) await openRegister();
    } catch (error) {
      toast.error('This till could not be connected.', (error as Error).message);
    }
    if (latest.current.connecting === id) patch({ connecting: null });
  }

  /** Already there, should linking fail: pressing again must not found a second business. */
  const founded = useRef<{ details: string; shop: OwnerShop } | null>(null);

  async function found(businessType: BusinessType): Promise<OwnerShop> {
    const { storeName, country, currency, phone, dealerCode } = latest.current;
    const business = {
      name: storeName.trim(),
      businessType,
      country,
      currency,
      phone: phone.trim(),
      dealerCode: dealerCode.trim(),
    };
    const details = JSON.stringify(business);
    if (founded.current?.details !== details) {
      founded.current = { details, shop: await api.account.createBusiness(business) };
    }
    return founded.current.shop;
  }

  async function createBusiness(): Promise<void> {
    const { businessType, creating } = latest.current;
    if (!businessType || creating) return;
    patch({ creating: true, creationError: null });
    try {
      const shop = await found(businessType);
      const shops = await api.account.me().then(
        (answer) => answer.shops,
        () => latest.current.shops,
      );
      patch({ shops });
      await linkShop(shops.find(({ id }) => id === shop.id) ?? shop);
    } catch (error) {
      patch({ creationError: (error as Error).message });
    }
    patch({ creating: false });
  }

  /** The account's sign-out need not be waited for. */
  function leaveAccount(): void {
    api.account.signOut().catch(() => {});
    patch({ owner: null, shops: [] });
    go('account');
  }

  /** Whether it is known if the owner had signed in before. */
  const [isKnown, setIsKnown] = useState(false);
  const resume = useRef(signedIn);
  useEffect(() => {
    let gone = false;
    async function start() {
      const { signedIn, owner, googlePending } = await api.account.status();
      if (signedIn && owner && !googlePending && !gone) await resume.current({ owner });
    }
    start()
      // The owner signs in again, then.
      .catch(() => {})
      .finally(() => setIsKnown(true));
    return () => {
      gone = true;
    };
  }, []);

  return {
    state,
    isKnown,
    patch,
    go,
    signedIn,
    openRegister,
    registerOwner: async () => {
      patch({ registeringOwner: true });
      // The failure stands on the screen already.
      await openRegister().catch(() => {});
      patch({ registeringOwner: false });
    },
    linkShop,
    createBusiness,
    leaveAccount,
  };
}

export type OnboardingFlow = ReturnType<typeof useOnboarding>;
