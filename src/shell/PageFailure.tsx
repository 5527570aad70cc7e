import { Link } from "react-router";
import { DeadEnd } from "../ui/states/DeadEnd";

/** Shown in place of a page that could not be loaded or failed. */
export function PageFailure({ onRetry }: { onRetry: () => void }) {
  return (
    <DeadEnd
      title="Не удалось открыть страницу"
      text="Проверьте соединение и попробуйте ещё раз. Если не поможет, обновите окно."
    >
      <button type="button" className="btn" onClick={onRetry}>
        Повторить
      </button>
      <Link className="btn btn-ghost" to="/homepage">
        На главную
      </Link>
    </DeadEnd>
  );
}
