/*
 * Gathers the messages about a running call in one live region: errors, warnings, a failed
 * microphone and blocked sound. The texts and flags come from the call's store and the media
 * store, and the last two messages bring a button to put things right.
 */
import { leaveFocusAround } from "../../ui/leaveFocusAround";
import { CONNECTION_STAGE_LABELS } from "../connectionStage";
import { useDmCall, useDmCallMedia, useDmCallSession } from "../dmCallContext";

/** What the user has to know of his call. */
export function CallAlerts() {
  const { callError, callWarning, micError, isReconnecting } = useDmCall((call) => ({
    callError: call.callError,
    callWarning: call.callWarning,
    micError: call.micError,
    isReconnecting: call.connectionStage === "reconnecting",
  }));
  // A lost connection is told for some seconds by the warning, and lasts.
  const warning = callWarning ?? (isReconnecting ? CONNECTION_STAGE_LABELS.reconnecting : null);
  // The container stays in place even when it is empty, so that a screen reader notices messages
  // added to it later. An error with the same text as the microphone's is left out above and shown
  // once, with its retry button.
  return (
    <div className="dm-call-inline-alerts" aria-live="polite">
      {callError && callError !== micError && <p className="error-text">{callError}</p>}
      {warning && <p className="dm-call-inline-warning">{warning}</p>}
      {micError && <MicrophoneAlert text={micError} />}
      <BlockedSound />
    </div>
  );
}

/**
 * Aria-busy only tells of a retry that is under way; it doesn't disable the button.
 */
function MicrophoneAlert({ text }: { text: string }) {
  const { isRetrying, retryMic } = useDmCall((call) => ({
    isRetrying: call.micRetrying,
    retryMic: call.retryMic,
  }));
  return (
    <div ref={leaveFocusAround} className="dm-call-inline-question">
      <p className="error-text">{text}</p>
      <button
        type="button"
        className="btn-ghost btn-small"
        aria-busy={isRetrying}
        onClick={() => void retryMic()}
      >
        Повторить
      </button>
    </div>
  );
}

/** The browser plays nothing before the user has pressed something. */
function BlockedSound() {
  const isBlocked = useDmCallMedia(({ audioUnlockNeeded }) => audioUnlockNeeded);
  const output = useDmCallSession()?.room.output;
  // Both are needed: the flag says that playback is blocked, and the output of the open session is
  // what can unlock it. The press on the button below is itself the user action that browsers ask
  // for.
  if (!isBlocked || !output) return null;
  return (
    <div ref={leaveFocusAround} className="dm-call-inline-question">
      <p className="dm-call-inline-warning">Звук заблокирован. Нажмите, чтобы включить.</p>
      <button type="button" className="btn btn-small" onClick={() => void output.unlockAudio()}>
        Включить
      </button>
    </div>
  );
}
