// Takes a UPI payment: confirmed by the gateway if the shop has one, otherwise by the cashier.
import { useState } from 'react';
import { quiet } from '../../../lib/api';
import { useLoad } from '../../../state';
import { type StageProps, Waiting } from '../parts';
import { AutoUpiStage } from './AutoUpiStage';
import { useChargesRupees } from './link';
import { ManualUpiStage } from './ManualUpiStage';

/** Whether the gateway confirms UPI payments; undefined until that is known. */
export function useAutomaticUpi(): boolean | undefined {
  const isInr = useChargesRupees();
  const gateway = useLoad(() => quiet('upi:gateway'), [], { enabled: isInr });
  return isInr && !gateway.error && gateway.data?.configured;
}

export function UpiStage(props: StageProps) {
  const isAutomatic = useAutomaticUpi();
  const [isByHand, setByHand] = useState(false);
  if (isAutomatic === undefined) return <Waiting />;
  if (!isAutomatic || isByHand) return <ManualUpiStage {...props} />;
  return <AutoUpiStage {...props} onManual={() => setByHand(true)} />;
}
