// Says which branch's stock the import changes, in a business with several.
import { Notice } from '../../../ui';
import type { Wizard } from './use-import';

export function BranchNotice({ wizard: { branchName } }: { wizard: Wizard }) {
  if (!branchName) return null;
  return (
    <Notice>
      Quantities go to the stock of <strong>{branchName}</strong>, where you are signed in.
    </Notice>
  );
}
