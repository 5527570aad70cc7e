import { Component } from "react";
import type { ReactNode } from "react";
import { PageFailure } from "./PageFailure";

interface PageBoundaryProps {
  /** When the path changes, the new page is drawn again. */
  path: string;
  children: ReactNode;
}

interface PageBoundaryState {
  path: string;
  failed: boolean;
}

/** Catches the errors of a page, so that the frame around it and a running call go on. */
export class PageBoundary extends Component<PageBoundaryProps, PageBoundaryState> {
  override state: PageBoundaryState = { path: this.props.path, failed: false };

  static getDerivedStateFromProps({ path }: PageBoundaryProps, state: PageBoundaryState) {
    return path === state.path ? null : { path, failed: false };
  }

  static getDerivedStateFromError(): Partial<PageBoundaryState> {
    return { failed: true };
  }

  override componentDidCatch(error: unknown) {
    reportError(error);
  }

  override render() {
    return this.state.failed ? (
      <PageFailure onRetry={() => this.setState({ failed: false })} />
    ) : (
      this.props.children
    );
  }
}
