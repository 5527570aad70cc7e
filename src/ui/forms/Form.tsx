import { useContext, useEffect, useId, useRef, useState } from "react";
import type { ComponentProps, FormEvent, ReactNode } from "react";
import { isRepeated } from "../pressGuard";
import { ErrorText } from "../states/ErrorText";
import { showAnswer } from "../usePopup";
import { FormContext } from "./formContext";
import type { FormError } from "./formContext";

interface Props {
  /** Also where something else keeps the form from being sent; it knows itself when it is on its way. */
  busy?: boolean;
  error?: FormError | null;
  className?: string;
  /** Called once for each submission, and not again before the promise that it returns has ended. */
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
  const { isOnItsWay, submit } = useSubmission(onSubmit, busy);
  const isBusy = busy || isOnItsWay;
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

  return (
    <FormContext value={{ busy: isBusy, error, errorId }}>
      <form ref={formRef} className={`form ${className}`} onSubmit={submit}>
        {children}
      </form>
    </FormContext>
  );
}

/**
 * One submission until its answer, by whatever key or finger. An impatient press that comes just after it would send
 * the emptied form, and tell a failure over what has just succeeded.
 */
function useSubmission(onSubmit: Props["onSubmit"], busy: boolean) {
  const [isOnItsWay, setOnItsWay] = useState(false);
  const isRunning = useRef(false);

  async function waitFor(answer: Promise<unknown>): Promise<void> {
    isRunning.current = true;
    setOnItsWay(true);
    try {
      await answer;
    } finally {
      isRunning.current = false;
      setOnItsWay(false);
    }
  }

  function submit(event: FormEvent<HTMLFormElement>): void {
    event.preventDefault();
    // A dialog opened from within a form lies beside it on the page, but its events pass through here.
    event.stopPropagation();
    if (busy || isRunning.current || isRepeated()) return;
    // Whoever was refused before has gone back to the field: the next refusal may stand in the place of that one.
    showAnswer(event.currentTarget.querySelector("[role='alert']"));
    const answer = onSubmit();
    if (answer) void waitFor(answer);
  }
  return { isOnItsWay, submit };
}

export function FormErrorText() {
  const { error, errorId } = useContext(FormContext);
  return <ErrorText id={errorId}>{typeof error === "object" ? error?.text : error}</ErrorText>;
}

export function SubmitButton({ className = "btn", ...button }: ComponentProps<"button">) {
  const { busy } = useContext(FormContext);
  return (
    <button
      {...button}
      type="submit"
      className={className}
      // Not disabled while busy: the focus stays here for the next attempt.
      aria-disabled={busy || undefined}
      aria-busy={busy}
    />
  );
}
