import type { ReactNode } from "react";
import { Navigate } from "react-router";
import { useAuth } from "../core/session/AuthProvider";
import { DeadEnd } from "../ui/states/DeadEnd";
import { WindowTitleBar } from "../ui/title-bar/WindowTitleBar";
import { LoadingPage } from "./LoadingPage";

/** Lets only a signed-in user through. */
export function RequireAuth({ children }: { children: ReactNode }) {
  const loading = useAuth((auth) => auth.loading);
  const serviceSilent = useAuth((auth) => auth.serviceSilent);
  const signedIn = useAuth((auth) => auth.user !== null);
  if (loading) {
    return serviceSilent ? <ServiceSilence /> : <LoadingPage key="loading" />;
  }
  return signedIn ? children : <Navigate to="/login" replace />;
}

/** Shown in place of every page until the service says who is signed in. */
function ServiceSilence() {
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
