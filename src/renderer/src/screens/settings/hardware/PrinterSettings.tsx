// Chooses the receipt printer and prints a test bill on it.
import { hasRole } from '@shared/roles';
import type { PrinterInfo } from '@shared/routes/print';
import { saveSetting } from '../../../features/settings';
import { api } from '../../../lib/api';
import { toast, useAction, useApp, useLoad } from '../../../state';
import {
  Badge,
  Button,
  Icon,
  Notice,
  SegmentedField,
  SettingsCard,
  SkeletonRows,
} from '../../../ui';
import { printTestBill } from '../print-test-bill';
import { DeviceSelect } from './DeviceSelect';

export function PrinterSettings() {
  const chosen = useApp((app) => app.settings?.receiptPrinter || null);
  const canTest = useApp((app) => hasRole(app.user?.role, 'manager'));
  const { data: printers, loading } = useLoad(api.print.printers, []);
  const test = useAction(
    async () => printTestBill(await api.print.template(), null, chosen ?? undefined),
    {
      failure: 'The test bill did not print.',
      onDone: () =>
        toast.success('Test bill sent to the printer.', 'Check that it prints clearly.'),
    },
  );

  return (
    <SettingsCard
      icon="print"
      title="Receipt printer"
      description="Bills print on this printer. A4 and A5 bill designs print through Windows as usual."
      footer={
        <Button
          icon="print"
          loading={test.busy}
          disabled={!canTest || !printers?.length}
          onClick={test.run}
        >
          Print a test bill
        </Button>
      }
    >
      {loading ? (
        <SkeletonRows count={2} />
      ) : printers?.length ? (
        <PrinterChoice printers={printers} chosen={chosen} />
      ) : (
        <Notice tone="muted">
          No printers detected on this machine. Connect the printer and install it in Windows.
        </Notice>
      )}
    </SettingsCard>
  );
}

function PrinterChoice({ printers, chosen }: { printers: PrinterInfo[]; chosen: string | null }) {
  const systemDefault = printers.find(({ isDefault }) => isDefault);
  const inUse = chosen ?? systemDefault?.name;
  return (
    <>
      <DeviceSelect
        label="Printer"
        devices={printers.map(({ name, displayName }) => ({ value: name, label: displayName }))}
        value={chosen}
        onChange={(receiptPrinter) => saveSetting({ receiptPrinter })}
        defaultLabel={
          systemDefault
            ? `Windows default (${systemDefault.displayName})`
            : window.api.platform === 'win32'
              ? 'Choose a printer'
              : 'Default printer'
        }
        missingLabel={`${chosen} (not installed)`}
      />
      {window.api.platform === 'win32' && <PrintModeChoice />}
      <ul
        aria-label="Installed printers"
        className="divide-y divide-line rounded-field border border-line bg-raised"
      >
        {printers.map(({ name, displayName, isDefault }) => (
          <li key={name} className="flex items-center gap-2.5 px-3.5 py-3">
            <Icon name="print" size={16} className="text-muted" />
            <span title={displayName} className="min-w-0 flex-1 truncate font-semibold">
              {displayName}
            </span>
            {name === inUse && <Badge>Bills</Badge>}
            {isDefault && <Badge tone="muted">Windows default</Badge>}
          </li>
        ))}
      </ul>
    </>
  );
}

const PRINT_MODES = [
  { value: 'direct', label: 'Direct (recommended)' },
  { value: 'driver', label: 'Windows driver' },
];

function PrintModeChoice() {
  const usesDriver = useApp((app) => app.settings?.printMode === 'driver');
  return (
    <SegmentedField
      label="How thermal bills are printed"
      options={PRINT_MODES}
      value={usesDriver ? 'driver' : 'direct'}
      onChange={(printMode) => saveSetting({ printMode })}
      hint={
        usesDriver
          ? "The printer's Windows driver prints the bill. Use this only if Direct does not work with your printer."
          : 'Pelluvo draws the bill and sends it straight to the receipt printer. Use this if bills come out as random characters.'
      }
    />
  );
}
