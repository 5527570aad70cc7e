import { useContext, useEffect, useId, useRef } from "react";
import type { ComponentProps, FormEvent, ReactNode } from "react";
import { ErrorText } from "../states/ErrorText";
import { FormContext } from "./formContext";
import type { FormError } from "./formContext";

interface Props {
  busy?: boolean;
  error?: FormError | null;
  className?: string;
  /** Not called while the form is busy. */
  onSubmit: () => void | Promise<unknown>;
  children: ReactNode;
}

/**
 * Fields, what is wrong with them, and the button that sends them:
 *
 *     <Form busy={form.busy} error={form.error} onSubmit={save}>
 *       <TextField label="Имя" {...field("name")} />
 *       <FormErrorText />
 *       <SubmitButton>Сохранить</SubmitButton>
 *     </Form>
 */
export function Form({ busy = false, error = null, className = "", onSubmit, children }: Props) {
  const formRef = useRef<HTMLFormElement>(null);
  const errorId = useId();

  useEffect(() => {
    const field = typeof error === "object" && error && formRef.current?.elements;
    const meant = field && field.namedItem(error.field);
    if (meant instanceof HTMLInputElement || meant instanceof HTMLTextAreaElement) {
      meant.focus();
      meant.select();
    }
  }, [error]);

  function submit(event: FormEvent): void {
    event.preventDefault();
    // A dialog opened from within a form lies beside it on the page, but its events pass through here.
    event.stopPropagation();
    if (!busy) void onSubmit();
  }

  return (
    <FormContext value={{ busy, error, errorId }}>
      <form ref={formRef} className={`form ${className}`} onSubmit={submit}>
        {children}
      </form>
    </FormContext>
  );
}

export function FormErrorText() {
  const { error, errorId } = useContext(FormContext);
  return <ErrorText id={errorId}>{typeof error === "object" ? error?.text : error}</ErrorText>;
}

export function SubmitButton({
  className = "btn",
  ...button
}: Omit<ComponentProps<"button">, "onClick">) {
  const { busy } = useContext(FormContext);
  return (
    <button
      {...button}
      type="submit"
      className={className}
      // Not disabled while busy: the focus stays here for the next attempt.
      aria-disabled={busy || undefined}
      aria-busy={busy}
      // By the second press of a double one the first may have been answered: it would be sent again.
      onClick={(press) => press.detail > 1 && press.preventDefault()}
    />
  );
}
