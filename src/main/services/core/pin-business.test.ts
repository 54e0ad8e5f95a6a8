import { expect, it } from 'vitest';
import { startTill } from '../../../../test/till';
import { selectShopData } from '../../database/store';
import { pinBusiness } from './pin-business';

it('is open only while the till is running on the pinned business', async () => {
  const till = await startTill();
  const open = (shopId: string) => selectShopData(shopId, 'https://vendor.test', 'o1');
  await open('a');
  const business = pinBusiness();
  await open('b');
  expect(() => business.assertOpen()).toThrow('Another business was opened');
  await open('a');
  expect(business.isOpen()).toBe(true);
  await till.stop();
  expect(business.isOpen()).toBe(false);
});
