import { refusalMessage } from "../../core/api/refusal";
import { createDevLogger } from "../../core/log/devLog";
import { errorText } from "../../core/toText";
import { Refusal } from "../../voice/session/joining/voiceRequest";
import type { DmCallState } from "../dmCallState";
import type { CallDependencies } from "./callBase";

export const dmCallLogger = createDevLogger("DmCall");

declare global {
  interface Window {
    /** The last call that did not come about, to be read in the browser's console. */
    __lastDmCallFailure?: object;
  }
}

interface CallFailure {
  /** One on the way into the voice room names the step that failed. */
  readonly error: unknown;
  /** As it was. */
  readonly callState: DmCallState;
  /** For the user, where the service gives no reason of its own. */
  readonly text: string;
}

/** Tells it in a notice, since the view of the call has closed with it. */
export function tellFailure(
  { tellUser }: CallDependencies,
  { error, callState: { dialogId, callId, type }, text }: CallFailure,
): void {
  const { stage } = Object(error) as { stage?: string };
  const call = { dialogId, callId, type, stage };
  window.__lastDmCallFailure = { at: new Date().toISOString(), ...call, error };
  dmCallLogger.error(text, { ...call, error: errorText(error) });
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
