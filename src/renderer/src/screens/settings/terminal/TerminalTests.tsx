// The connection test and the test sale, with their results.
import type { TestResult } from '@shared/routes/call';
import { useEffect, useRef, useState } from 'react';
import { api } from '../../../lib/api';
import { money } from '../../../lib/format';
import { toast, useAction, usePush } from '../../../state';
import { Button, Notice } from '../../../ui';

/**
 * Used for both the button's label and the sale itself, so the amount the user reads is the amount
 * sent.
 */
const TEST_AMOUNT = 1;

/** "present_card" becomes "Present Card". */
const titleOf = (phase: string): string =>
  phase.replace('_', ' ').replace(/\b\w/g, (letter) => letter.toUpperCase());

export function useTerminalTests() {
  const [test, setTest] = useState<TestResult | null>(null);
  // Holds either a progress step or the final result. `approved` is undefined for a step without
  // an outcome, and the notice is then neutral.
  const [trial, setTrial] = useState<{ phase: string; message: string; approved?: boolean }>();
  // Pushed steps go straight into the state without a check of which sale they belong to.
  usePush('terminal:progress', setTrial);
  // An unreachable terminal is a normal result with `ok` false, so it gets here too. The message
  // is shown briefly as a toast and stays in the notice.
  const connection = useAction(() => api.terminal.test(), {
    onDone(result) {
      setTest(result);
      toast[result.ok ? 'success' : 'error'](result.message);
    },
  });
  const sale = useAction(async () => {
    // Clears the last outcome first, so that an old approval isn't on show while the new sale
    // waits for its first step.
    setTrial(undefined);
    const result = await api.terminal.sale(TEST_AMOUNT, 'TEST-SALE');
    // Replaces the last pushed step with the outcome, which turns the notice green or amber.
    setTrial(result);
    if (result.approved) toast.success('Test sale approved.', result.message);
    else toast.warn('Test sale was not approved.', result.message);
  });
  // `clearTest` drops the connection result alone; the outcome of a test sale stays on show.
  return { test, trial, connection, sale, clearTest: () => setTest(null) };
}

interface TestsProps {
  tests: ReturnType<typeof useTerminalTests>;
}

export function TestButtons({ tests, isConnected }: TestsProps & { isConnected: boolean }) {
  const { connection, sale } = tests;
  // Kept out of the shared hook, because disconnecting has no result to show in the card's body.
  const disconnect = useAction(() => api.terminal.disconnect());
  return (
    <>
      {isConnected && (
        <Button icon="x" className="mr-auto" onClick={() => disconnect.run()}>
          Disconnect
        </Button>
      )}
      <Button icon="card" loading={sale.busy} onClick={() => sale.run()}>
        Run a {money(TEST_AMOUNT)} test sale
      </Button>
      <Button
        variant="primary"
        icon="wifi"
        loading={connection.busy}
        onClick={() => connection.run()}
      >
        Test connection
      </Button>
    </>
  );
}

export function TestResults({ tests: { test, trial } }: TestsProps) {
  const section = useRef<HTMLDivElement>(null);
  // The results appear at the foot of a long card, often below the window's edge.
  useEffect(() => {
    // With "nearest" the page moves only as far as it must, and not at all if the results are in
    // view. Each new step runs this again; clearing the results doesn't scroll.
    if (test || trial) section.current?.scrollIntoView({ block: 'nearest' });
  }, [test, trial]);

  // The section stays mounted even without results, so the ref is set by the time the effect needs
  // it. While empty it is hidden, so that it adds no gap to the card.
  return (
    <div ref={section} className="flex flex-col gap-4 empty:hidden">
      {test && (
        <Notice
          tone={test.ok ? 'success' : 'danger'}
          title={test.ok ? 'Terminal reachable' : 'Could not reach the terminal'}
        >
          {test.message}
        </Notice>
      )}
      {trial && (
        <Notice
          tone={trial.approved === undefined ? 'info' : trial.approved ? 'success' : 'warn'}
          title={titleOf(trial.phase)}
        >
          {trial.message !== titleOf(trial.phase) && trial.message}
        </Notice>
      )}
    </div>
  );
}
