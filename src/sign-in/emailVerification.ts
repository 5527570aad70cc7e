import { createStore } from "zustand/vanilla";
import { getMe, resendEmailVerification, verifyEmail } from "../core/api/account";
import { attempt } from "../core/api/attempt";
import { isRefused, refusalMessage, SERVICE_SILENT } from "../core/api/refusal";

interface VerificationState {
  status: "loading" | "sent" | "success" | "error";
  message: string;
  resendState: { busy: boolean; msg: string };
}

export interface VerificationSession {
  loading: boolean;
  signedIn: boolean;
  refreshUser(): Promise<void>;
}

/**
 * A token works once, but the screen may ask for it more than once: it can be mounted anew, and the
 * session can change under it. The first answer of the service therefore holds for the whole page;
 * only a request that it has not looked at is forgotten, so that opening the link again tries again.
 */
let confirmation: { token: string; answer: Promise<void> } | null = null;

function confirmOnce(token: string): Promise<void> {
  if (confirmation?.token !== token) {
    const started = { token, answer: verifyEmail(token) };
    confirmation = started;
    started.answer.catch((failure: unknown) => {
      if (!isRefused(failure) && confirmation === started) {
        confirmation = null;
      }
    });
  }
  return confirmation.answer;
}

type Outcome = Pick<VerificationState, "status" | "message">;

async function confirm(token: string, session: VerificationSession): Promise<Outcome> {
  try {
    await confirmOnce(token);
    if (session.signedIn) {
      await session.refreshUser();
    }
    return { status: "success", message: "Email подтвержден. Теперь можно пользоваться Velmora." };
  } catch (failure) {
    if (await isAlreadyConfirmed()) {
      return { status: "success", message: "Email уже подтвержден. Можно пользоваться Velmora." };
    }
    return {
      status: "error",
      message: refusalMessage(failure) ?? "Не удалось подтвердить email.",
    };
  }
}

async function isAlreadyConfirmed(): Promise<boolean> {
  try {
    return Boolean((await getMe()).emailVerifiedAt);
  } catch {
    // Without a session nobody can tell; the refusal of the link itself is what the reader sees.
    return false;
  }
}

export function createEmailVerification() {
  const store = createStore<VerificationState>(() => ({
    status: "loading",
    message: "Проверяем ссылку подтверждения...",
    resendState: { busy: false, msg: "" },
  }));

  /** Starts over; the function that it returns makes a late outcome count no more. */
  function verify(token: string, sent: boolean, session: VerificationSession): () => void {
    let overtaken = false;
    if (!token) {
      store.setState(
        sent
          ? {
              status: "sent",
              message:
                "Мы отправили письмо с подтверждением. Проверьте почту и нажмите кнопку в письме.",
            }
          : {
              status: "error",
              message: "Ссылка недействительна. Проверьте письмо еще раз.",
            },
      );
    } else if (!session.loading) {
      void confirm(token, session).then((outcome) => {
        if (!overtaken) {
          store.setState(outcome);
        }
      });
    }
    return () => {
      overtaken = true;
    };
  }

  async function resend(signedIn: boolean): Promise<void> {
    if (!signedIn) {
      store.setState({ resendState: { busy: false, msg: "Сначала войдите в аккаунт." } });
      return;
    }
    const isSent = await attempt(resendEmailVerification, {
      show: ({ busy, error }) => store.setState({ resendState: { busy, msg: error ?? "" } }),
      failure: "Не удалось отправить письмо.",
      silence: SERVICE_SILENT,
    });
    if (isSent) {
      const msg = "Письмо отправлено повторно. Проверьте почту.";
      store.setState({ resendState: { busy: false, msg } });
    }
  }

  return { store, verify, resend };
}
