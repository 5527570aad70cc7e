import { useAuth } from "../core/session/AuthProvider";
import { DeadEnd } from "../ui/states/DeadEnd";
import { WindowTitleBar } from "../ui/title-bar/WindowTitleBar";

/** Shown in place of every page until the service says who is signed in. */
export function ServiceSilence() {
  const askAgain = useAuth((auth) => auth.askAgain);
  return (
    <>
      {/* There is no frame yet, and this may last: the window must still be closable. */}
      <WindowTitleBar />
      <DeadEnd
        title="Сервис не отвечает"
        text="Мы продолжаем попытки. Страница откроется сама, как только появится связь."
      >
        <button type="button" className="btn-ghost" onClick={askAgain}>
          Повторить сейчас
        </button>
      </DeadEnd>
    </>
  );
}
