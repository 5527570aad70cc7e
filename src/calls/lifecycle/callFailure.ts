import { refusalMessage } from "../../core/api/refusal";
import { createDevLogger } from "../../core/log/devLog";
import type { Id } from "../../core/records";
import { errorText } from "../../core/toText";
import { Refusal } from "../../voice/session/joining/voiceRequest";
import type { CallDependencies } from "./callBase";

export const dmCallLogger = createDevLogger("DmCall");

declare global {
  interface Window {
    /** The last call that did not come about, to be read in the browser's console. */
    __lastDmCallFailure?: { at: string; dialogId: Id; error: unknown };
  }
}

interface CallFailure {
  readonly error: unknown;
  readonly dialogId: Id;
  /** For the user, where the service gives no reason of its own. */
  readonly text: string;
}

/** Tells it in a notice, since the view of the call has closed with it. */
export function tellFailure(
  { tellUser }: CallDependencies,
  { error, dialogId, text }: CallFailure,
): void {
  window.__lastDmCallFailure = { at: new Date().toISOString(), dialogId, error };
  dmCallLogger.error(text, { dialogId, error: errorText(error) });
  const reason = error instanceof Refusal ? error.message : refusalMessage(error);
  tellUser({
    title: "Звонок не состоялся",
    text: reason || text,
    actionPath: `/dm/${dialogId}`,
    collapseKey: `failed-call:${dialogId}`,
    category: "failed-call",
    desktop: false,
    isOwnDoing: true,
  });
}
