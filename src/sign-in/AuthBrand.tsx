import type { ReactNode } from "react";

/** Whose screen this is; what stands at the end of the line goes inside. */
export function AuthBrand({ caption, children }: { caption: string; children?: ReactNode }) {
  return (
    <header className="auth-brand">
      <img src="/logo.png" alt="Velmora" width={48} height={48} />
      <div className="auth-brand-text">
        <strong>Velmora</strong>
        <span className="caption">{caption}</span>
      </div>
      {children}
    </header>
  );
}
