import { useEffect, useRef } from "react";
import type { FormEvent, ReactNode } from "react";
import { AuthModeTabs } from "./AuthModeTabs";
import type { AuthModeTab } from "./AuthModeTabs";
import { FORM_ERROR_ID } from "./formError";
import type { FormError } from "./formError";

interface FormPanelProps {
  tabs: readonly AuthModeTab[];
  title: string;
  description: string;
  /** The words on the submit button. */
  cta: string;
  onSubmit: () => Promise<void>;
  loading: boolean;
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
  loading,
  error,
  notice,
  submitDisabled = false,
  children,
  footer,
}: FormPanelProps) {
  const form = useRef<HTMLFormElement>(null);

  useEffect(() => {
    // On a touch screen the keyboard would cover half of a page that nobody has seen yet.
    if (window.matchMedia?.("(pointer: fine)").matches) {
      form.current?.querySelector("input")?.focus({ preventScroll: true });
    }
  }, []);

  useEffect(() => {
    if (error) {
      focusAfterRefusal(form.current, error);
    }
  }, [error]);

  function handleSubmit(event: FormEvent): void {
    event.preventDefault();
    void onSubmit();
  }

  return (
    <section className="auth-card auth-panel">
      <AuthModeTabs items={tabs} />
      <header>
        <h2 className="section-title">{title}</h2>
        <p className="muted">{description}</p>
      </header>
      <form ref={form} className="auth-form" onSubmit={handleSubmit}>
        {children}
        {error && (
          <p id={FORM_ERROR_ID} className="auth-error" role="alert">
            {error.text}
          </p>
        )}
        {notice && <output className="auth-notice">{notice}</output>}
        <button
          type="submit"
          className="btn btn-wide"
          disabled={loading || submitDisabled}
          aria-busy={loading}
        >
          {cta}
        </button>
      </form>
      <footer className="auth-footer">{footer}</footer>
    </section>
  );
}

/** The focus goes where one would type next; a button that was disabled meanwhile has lost it. */
function focusAfterRefusal(form: HTMLFormElement | null, error: FormError): void {
  const field = error.field && form?.elements.namedItem(error.field);
  if (field instanceof HTMLInputElement) {
    field.focus();
    field.select();
  } else if (document.activeElement === document.body) {
    form?.querySelector("button")?.focus();
  }
}
