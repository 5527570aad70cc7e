import { useContext, useEffect, useId, useRef, useState } from "react";
import type { ComponentProps, FormEvent, KeyboardEvent, ReactNode } from "react";
import { DOUBLE_PRESS_MS } from "../pressOnce";
import { ErrorText } from "../states/ErrorText";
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
  const { isOnItsWay, handlers } = useSubmission(onSubmit, { busy, error });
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
      <form ref={formRef} className={`form ${className}`} {...handlers}>
        {children}
      </form>
    </FormContext>
  );
}

/**
 * One submission until its answer, by whatever key or finger. The second press of a double one often comes after
 * a quick answer: it would send the emptied form, and tell a failure over what has just succeeded.
 */
function useSubmission(
  onSubmit: Props["onSubmit"],
  { busy, error }: Required<Pick<Props, "busy" | "error">>,
) {
  const [isOnItsWay, setOnItsWay] = useState(false);
  const isRunning = useRef(false);
  const lastAt = useRef(-DOUBLE_PRESS_MS);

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

  const handlers = {
    onSubmit(event: FormEvent): void {
      event.preventDefault();
      // A dialog opened from within a form lies beside it on the page, but its events pass through here.
      event.stopPropagation();
      const isDouble = !error && event.timeStamp - lastAt.current < DOUBLE_PRESS_MS;
      if (busy || isRunning.current || isDouble) return;
      lastAt.current = event.timeStamp;
      const answer = onSubmit();
      if (answer) void waitFor(answer);
    },
    /** Whoever has typed since means the next one. */
    onInput: () => void (lastAt.current = -DOUBLE_PRESS_MS),
    onKeyDown(event: KeyboardEvent): void {
      // Held down it would send the form again and again.
      const isField = event.target instanceof HTMLInputElement;
      if (event.key === "Enter" && event.repeat && isField) event.preventDefault();
    },
  };
  return { isOnItsWay, handlers };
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
