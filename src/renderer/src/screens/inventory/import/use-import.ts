// The import wizard's state: the chosen file, its mapping and rules, and the results.

import type {
  ImportMapping,
  ImportOptions,
  ImportPreview,
  ImportResult,
} from '@shared/routes/import';
import { plural } from '@shared/words';
import { useState } from 'react';
import { api } from '../../../lib/api';
import { num } from '../../../lib/format';
import { toast, useAction, useLoad } from '../../../state';

export interface ChosenFile {
  filePath: string;
  sheetName?: string;
  preview: ImportPreview;
  mapping: ImportMapping;
}

type Rules = Pick<ImportOptions, 'matchOn' | 'updateExisting' | 'createCategories'>;

export type Step =
  | { name: 'pick' }
  | { name: 'map'; file: ChosenFile }
  | { name: 'review'; file: ChosenFile; result: ImportResult }
  | { name: 'done'; result: ImportResult };

/** The branch whose stock an import changes. Null in a business with only one. */
async function fetchBranchName(): Promise<string | null> {
  const [branches, branch] = await Promise.all([api.auth.branches(), api.auth.branch()]);
  return branches.length > 1 ? branch.name : null;
}

export function useImport() {
  const { data: branchName } = useLoad(fetchBranchName, []);
  const [step, setStep] = useState<Step>({ name: 'pick' });
  const [rules, setRules] = useState<Rules>({
    matchOn: 'sku',
    updateExisting: true,
    createCategories: true,
  });

  const loadFile = useAction(
    async (filePath: string, sheetName?: string) => {
      const preview = await api.import.preview(filePath, sheetName);
      const { suggestedMapping: mapping, sheetNames, totalRows } = preview;
      const file = { filePath, sheetName: sheetName ?? sheetNames[0], preview, mapping };
      setStep({ name: 'map', file });
      const matched = Object.keys(mapping).length;
      toast.success(
        `Read ${plural(totalRows, 'row')}.`,
        matched > 0
          ? `Matched ${plural(matched, 'column')} automatically — check them below.`
          : 'Map the columns below.',
      );
    },
    { failure: 'That file could not be read.' },
  );

  const pick = useAction(() => api.sys.pickFile(), {
    onDone: (path) => path && loadFile.run(path),
  });

  const run = ({ filePath, sheetName, mapping }: ChosenFile, dryRun: boolean) =>
    api.import.run({
      filePath,
      sheetName,
      mapping,
      ...rules,
      // As the editor does: a shop that changes its trade keeps its products.
      businessType: 'both',
      // The shop's rate, also after it changes.
      defaultTaxRate: 0,
      dryRun,
    });

  const dryRun = useAction((file: ChosenFile) => run(file, true), {
    failure: 'The dry run failed.',
    onDone: (result, file) => setStep({ name: 'review', file, result }),
  });

  const commit = useAction((file: ChosenFile) => run(file, false), {
    failure: 'The import failed.',
    onDone(result) {
      const { created, updated, skipped } = result;
      setStep({ name: 'done', result });
      toast.success(
        `Imported ${plural(created + updated, 'product')}.`,
        `${num(created)} new, ${num(updated)} updated, ${num(skipped)} skipped.`,
      );
    },
  });

  return {
    step,
    setStep,
    branchName,
    rules,
    setRules: (changes: Partial<Rules>) => setRules({ ...rules, ...changes }),
    pick,
    loadFile,
    dryRun,
    commit,
  };
}

export type Wizard = ReturnType<typeof useImport>;
