import { useLayoutEffect } from "react";
import type { ReactNode } from "react";
import { applyAuthShellState } from "../ui/pageFlags";
import { WindowTitleBar } from "../ui/title-bar/WindowTitleBar";
import "./sign-in.css";

/** The frame of every screen before sign-in: a story on the left, what to do on the right. */
export function AuthLayout({ children }: { children: ReactNode }) {
  // Before the first paint, so that no other theme flashes up.
  useLayoutEffect(applyAuthShellState, []);

  return (
    <div className="auth-layout always-dark">
      <WindowTitleBar />
      <main className="auth-columns">{children}</main>
    </div>
  );
}
