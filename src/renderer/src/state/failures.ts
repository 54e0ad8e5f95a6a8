// Turns a thrown error into one message for the user: one failure, one toast.
import { ApiError } from '../lib/client';
import { toast, useToasts } from './toasts';

const BUGS = [TypeError, ReferenceError, RangeError, SyntaxError];

/** Returns the text to show. A programming error is logged and replaced by a general message. */
export function describeFailure(error: unknown): string {
  const isBug = !(error instanceof Error) || BUGS.some((kind) => error instanceof kind);
  if (!isBug) return error.message;
  console.error(error);
  return 'Something went wrong.';
}

const toastIds = new WeakMap<Error, string>();

/**
 * Shows an error toast, with `title` ("Could not save.") above the error's message if given.
 * When the request client has already shown this error, that toast is reworded instead.
 * A toast with the same text is replaced, so requests that fail for one reason don't pile up.
 */
export function toastFailure(error: unknown, title?: string): void {
  // The store reports an ended session itself, once for all requests that were running.
  if (error instanceof ApiError && error.endedSession) return;
  const message = describeFailure(error);
  const text = title ? { title, detail: message } : { title: message };
  const { toasts, dismiss } = useToasts.getState();
  const shownId = error instanceof Error && toastIds.get(error);
  if (toasts.some(({ id }) => id === shownId)) {
    useToasts.setState({
      toasts: toasts.map((shown) => (shown.id === shownId ? { ...shown, ...text } : shown)),
    });
    return;
  }
  const twin = toasts.find((shown) => shown.title === text.title && shown.detail === text.detail);
  if (twin) dismiss(twin.id);
  const id = toast.error(text.title, text.detail);
  if (error instanceof Error) toastIds.set(error, id);
}
