import { useEffect, useRef, useState } from "react";
import type { ReactNode } from "react";
import { Link } from "react-router";
import { holdPage } from "../core/lazyImport";
import { Form, FormErrorText, SubmitButton } from "../ui/forms/Form";
import type { FormError } from "../ui/forms/formContext";
import { matchesMedia } from "../ui/matchesMedia";

interface FormPanelProps {
  tabs: readonly AuthModeTab[];
  title: string;
  description: string;
  /** The words on the submit button. */
  cta: string;
  onSubmit: () => Promise<void>;
  busy: boolean;
  error: FormError | null;
  /** Good news, between the error and the button. */
  notice?: string | null;
  submitDisabled?: boolean;
  children: ReactNode;
  footer: ReactNode;
}

export function FormPanel({
  tabs,
  title,
  description,
  cta,
  onSubmit,
  busy,
  error,
  notice,
  submitDisabled = false,
  children,
  footer,
}: FormPanelProps) {
  const panelRef = useRef<HTMLElement>(null);

  useEffect(() => {
    // On a touch screen the keyboard would cover half of a page that nobody has seen yet.
    if (matchesMedia("(pointer: fine)")) {
      panelRef.current?.querySelector("input")?.focus({ preventScroll: true });
    }
  }, []);

  // Nobody who types is to lose a password to a page that reloads itself.
  const [isBegun, setBegun] = useState(false);
  useEffect(() => (isBegun ? holdPage() : undefined), [isBegun]);

  return (
    <section ref={panelRef} className="auth-card auth-panel" onInput={() => setBegun(true)}>
      <AuthModeTabs items={tabs} />
      <header>
        <h2 className="section-title">{title}</h2>
        <p className="muted">{description}</p>
      </header>
      <Form busy={busy} error={error} onSubmit={onSubmit}>
        {children}
        <FormErrorText />
        {notice && <output className="auth-notice">{notice}</output>}
        <SubmitButton className="btn btn-wide" disabled={submitDisabled}>
          {cta}
        </SubmitButton>
      </Form>
      <footer className="auth-footer">{footer}</footer>
    </section>
  );
}

export interface AuthModeTab {
  label: string;
  /** Missing for the screen that is open. */
  to?: string;
  active?: boolean;
}

function AuthModeTabs({ items }: { items: readonly AuthModeTab[] }) {
  return (
    <nav className="auth-tabs">
      {items.map(({ label, to, active = false }) => {
        const className = active ? "auth-tab is-active" : "auth-tab";
        return to ? (
          // The way back from inside must lead to none of the forms: it would end a call.
          <Link key={label} to={to} replace className={className}>
            {label}
          </Link>
        ) : (
          <span key={label} className={className} aria-current={active ? "page" : undefined}>
            {label}
          </span>
        );
      })}
    </nav>
  );
}
