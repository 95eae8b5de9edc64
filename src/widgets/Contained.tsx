import { Button } from '@mantine/core';
import { Component, type ReactNode } from 'react';

/** A part of the window that can't be drawn leaves the others as they are: the design can still be saved. */
export class Contained extends Component<{ readonly children: ReactNode }> {
  override state = { isBroken: false };

  static getDerivedStateFromError = () => ({ isBroken: true });

  /** Whoever hears of errors that nobody caught hears of this one, too. */
  override componentDidCatch(error: unknown): void {
    reportError(error);
  }

  override render(): ReactNode {
    if (!this.state.isBroken) return this.props.children;
    return (
      <Button variant="default" size="xs" onClick={() => this.setState({ isBroken: false })}>
        Show Again
      </Button>
    );
  }
}
