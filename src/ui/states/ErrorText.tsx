import { showAnswer } from "../usePopup";

interface Props {
  id?: string;
  className?: string;
  /** Nothing is drawn without a text. */
  children: string | null | undefined;
}

/** Why something was refused or has failed; it is read out as soon as it appears. */
export function ErrorText({ id, className = "", children }: Props) {
  if (!children) return null;
  return (
    <p ref={showAnswer} id={id} className={`error-text ${className}`.trim()} role="alert">
      {children}
    </p>
  );
}
