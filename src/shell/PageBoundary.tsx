import { Component } from "react";
import type { ReactNode } from "react";
import { PageFailure } from "./PageFailure";

interface PageBoundaryProps {
  /** Another path gives the next page its chance. */
  path: string;
  children: ReactNode;
}

interface PageBoundaryState {
  path: string;
  failed: boolean;
}

/** Keeps a page that breaks from taking the frame, and with it a running call, down. */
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
    return this.state.failed ? <PageFailure /> : this.props.children;
  }
}
