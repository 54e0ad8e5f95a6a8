// Keeps a page that fails from taking the whole window with it.
import { Component, type ReactNode } from 'react';
import { Button, EmptyState } from '../ui';

export class PageGuard extends Component<{ children: ReactNode }, { failed: boolean }> {
  override state = { failed: false };

  static getDerivedStateFromError() {
    return { failed: true };
  }

  override render() {
    if (!this.state.failed) return this.props.children;
    return (
      <div role="alert" className="grid h-full place-items-center">
        <EmptyState
          icon="warning"
          title="This page has stopped working."
          detail="The other pages go on, and what was saved is safe."
          action={
            <Button icon="refresh" onClick={() => this.setState({ failed: false })}>
              Try again
            </Button>
          }
        />
      </div>
    );
  }
}
