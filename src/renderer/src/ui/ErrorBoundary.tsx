// Contains a rendering error to one card or page. React logs the error itself.
import { Component, type ReactNode } from 'react';
import { Button } from './Button';
import { EmptyState } from './display';
import { Notice } from './Notice';

/**
 * Replaces its children with a fallback once one of them throws while rendering, so that the rest
 * of the window stays up. The fallback gets a `retry` function that clears the flag and renders
 * the children again. Errors in event handlers or in asynchronous code don't reach it.
 */
export interface ErrorBoundaryProps {
  /** Shown instead of the children after an error. The default suits a card. */
  fallback?: (retry: () => void) => ReactNode;
  children: ReactNode;
}

export class ErrorBoundary extends Component<ErrorBoundaryProps, { hasFailed: boolean }> {
  override state = { hasFailed: false };

  /**
   * React calls this after a descendant has thrown, and merges the result into the state before it
   * renders again.
   */
  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  override render() {
    const { fallback = cardFallback, children } = this.props;
    // The failed children were unmounted, so a retry mounts them with fresh state. If they throw
    // again, the fallback comes back.
    return this.state.hasFailed ? fallback(() => this.setState({ hasFailed: false })) : children;
  }
}

function cardFallback(retry: () => void) {
  return (
    <Notice
      tone="danger"
      title="This section has stopped working."
      className="w-full self-start"
      action={
        <Button size="sm" icon="refresh" onClick={retry}>
          Try again
        </Button>
      }
    >
      What was saved is safe.
    </Notice>
  );
}

/**
 * Fills the page's height and sets its own alert role, which `cardFallback` gets from its danger
 * `Notice`.
 */
export function pageFallback(retry: () => void) {
  return (
    <div role="alert" className="grid h-full place-items-center">
      <EmptyState
        icon="warning"
        tone="danger"
        title="This page has stopped working."
        detail="The other pages go on, and what was saved is safe."
        action={
          <Button icon="refresh" onClick={retry}>
            Try again
          </Button>
        }
      />
    </div>
  );
}
