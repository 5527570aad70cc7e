import { CircleAlert, Lock } from "lucide-react";
import type { ReactNode } from "react";
import { LoadingIndicator } from "../LoadingIndicator";
import "./ListState.css";

interface Props {
  /** Nothing is drawn of a list that the viewer may not see but this text. */
  forbidden?: string | false | null;
  loading?: boolean;
  loadingLabel?: string;
  /** Why it could not be read. */
  error?: string | null;
  onRetry?: () => void;
  /** Whether there is anything to draw. */
  isEmpty: boolean;
  /** What an empty list says. */
  empty: ReactNode;
  /** The list. */
  children: ReactNode;
}

/**
 * A list, or what stands in its place. What has been read stays in sight while it is read again, and
 * when that fails, the reason stands above it: a list that could not be read never says that it is empty.
 */
export function ListState({
  forbidden,
  loading = false,
  loadingLabel,
  error,
  onRetry,
  isEmpty,
  empty,
  children,
}: Props) {
  if (forbidden) {
    return (
      <div className="list-state">
        <Lock aria-hidden size={24} strokeWidth={1.75} />
        <p>{forbidden}</p>
      </div>
    );
  }
  if (!isEmpty) {
    return (
      <>
        {error && <Failure className="list-state-line" text={error} {...{ loading, onRetry }} />}
        {children}
      </>
    );
  }
  if (error) {
    return <Failure className="list-state" text={error} {...{ loading, onRetry }} />;
  }
  return (
    <div className="list-state">
      {loading ? <LoadingIndicator label={loadingLabel} /> : <div>{empty}</div>}
    </div>
  );
}

interface FailureProps extends Pick<Props, "loading" | "onRetry"> {
  className: string;
  text: string;
}

function Failure({ className, text, loading, onRetry }: FailureProps) {
  return (
    <div className={className} role="alert">
      <CircleAlert aria-hidden size={className === "list-state" ? 24 : 18} strokeWidth={1.75} />
      <p>{text}</p>
      {onRetry && (
        <button
          type="button"
          className="btn-ghost btn-small"
          aria-busy={loading}
          aria-disabled={loading || undefined}
          onClick={() => loading || onRetry()}
        >
          Повторить
        </button>
      )}
    </div>
  );
}
