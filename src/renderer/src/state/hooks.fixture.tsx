// The page that hooks.test.ts drives: it renders the hooks and exposes their results as `probe`.
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { Modal } from '../ui';
import { toastFailure, useAction, useApp, useDraft, useLoad, useOpened } from '.';
import { useToasts } from './toasts';
import type { DraftOptions } from './use-draft';
import type { LoadOptions } from './use-load';

export interface Props {
  query: string;
  options: LoadOptions;
  stored: { name: string; phone: string };
  draft: DraftOptions;
  hasDialog: boolean;
}

interface Item {
  id: string;
  revision?: number;
}

/** Every request made so far. A test settles them by hand, in any order. */
const requests: { resolve: (data: string) => void; reject: (error: Error) => void }[] = [];
const request = (_?: Item) =>
  new Promise<string>((resolve, reject) => requests.push({ resolve, reject }));

/** What the lookups have opened, in order. */
const shown: string[] = [];

function useHooks({ query, options, stored, draft }: Props) {
  return {
    load: useLoad(request, [{ query }], options),
    form: useDraft(stored, draft),
    action: useAction(request, {
      failure: 'Could not save.',
      onDone(result) {
        if (result === 'bug') throw new TypeError('x is not a function');
      },
    }),
    lookup: useAction(request, { opens: true, onDone: (result) => shown.push(result) }),
    editor: useOpened<string>(),
  };
}

function Hooks(props: Props) {
  Object.assign(probe, useHooks(props));
  return (
    <>
      <p>Ready</p>
      <Modal open={props.hasDialog} onClose={() => {}} />
    </>
  );
}

const root = createRoot(document.getElementById('root') as HTMLElement);
let props: Props = {
  query: '',
  options: { enabled: false },
  stored: { name: 'Mira', phone: '1' },
  draft: {},
  hasDialog: false,
};

const tools = {
  requests,
  shown,
  toastFailure,
  bumpRefresh: useApp.getState().bumpRefresh,
  openBusiness: (shopId: string) => useApp.setState({ shopId }),
  toasts: () => useToasts.getState().toasts.map(({ title, detail }) => [title, detail]),
  render(changes: Partial<Props> = {}) {
    props = { ...props, ...changes };
    flushSync(() => root.render(<Hooks {...props} />));
  },
};
const probe = Object.assign(window, { probe: tools }).probe;
probe.render();

export type Probe = typeof tools & ReturnType<typeof useHooks>;
