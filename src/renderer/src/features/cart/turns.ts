// Keeps what is done on the register apart, ticket by ticket, while the till still answers.

let lastStep: Promise<unknown> = Promise.resolve();

/**
 * Runs steps that send, pay, park or replace the ticket one after another, or one that answers late
 * would act on the next ticket. A step must not start another one and wait for it.
 */
export function inTurn<Result>(step: () => Promise<Result>): Promise<Result> {
  const turn = lastStep.then(() => step());
  lastStep = turn.catch(() => {});
  return turn;
}

/** Resolves once no step is running. */
export const ticketSettled = (): Promise<void> => inTurn(async () => {});

type Queue = (() => void)[];

/** What was rung up since each swap was called that hasn't ended yet, oldest first. */
const queues: Queue[] = [];

/**
 * Runs a step that ends by clearing or replacing the ticket. What is rung up meanwhile would be wiped
 * with it, so it is queued and added to the ticket that is there afterwards, before the next step.
 */
export function swapTicket<Result>(task: () => Promise<Result>): Promise<Result> {
  queues.push([]);
  return inTurn(() =>
    task().finally(() => {
      for (const add of queues.shift() ?? []) add();
    }),
  );
}

/** For a running swap: whether anything was rung up for the ticket that it loads. */
export const isTicketAwaited = (): boolean => Boolean(queues[0]?.length);

/** Set while something is rung up that belongs on an earlier ticket than what is tapped now. */
let earlier: { queue?: Queue } | null = null;

/**
 * Call before a scanned product is looked up, and ring it up with the returned function: the ticket
 * may be on its way off the register by then.
 */
export function rememberTicket(): (ringUp: () => void) => void {
  const queue = queues.at(-1);
  return (ringUp) => {
    earlier = { queue };
    try {
      ringUp();
    } finally {
      earlier = null;
    }
  };
}

/** Runs `add` on the ticket that it is meant for, once that is on the register. */
export function ringUp(add: () => void): void {
  const queue = earlier ? earlier.queue : queues.at(-1);
  if (queue && queues.includes(queue)) queue.push(add);
  else add();
}
