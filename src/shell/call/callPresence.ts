import { useEffect } from "react";
import { useDmCall } from "../../calls/dmCallContext";
import { socket } from "../../core/gateway/socket";
import { holdPage } from "../../core/lazyImport";
import { toId } from "../../core/recordFields";
import { useAuth } from "../../core/session/AuthProvider";
import { subscribeSharedInterval } from "../../core/sharedIntervals";
import { useCallUi } from "../../voice/CallUiProvider";
import { useVoice } from "../../voice/VoiceProvider";
import { isJoiningVoice } from "../../voice/voiceStore";

const ACTIVITY_MS = 20_000;

/** In a call that rings, is placed or runs, or connected to a guild's voice room. */
export function useIsInCall(): boolean {
  const inDmCall = useDmCall(({ callState }) => callState.status !== "idle");
  const inRoom = useVoice((voice) => voice.voiceConnected && voice.voiceChannel !== null);
  return inDmCall || inRoom;
}

/** Whether the taskbar's middle belongs to a call, or to a room that is still connecting. */
export function useIsCallPanelVisible(): boolean {
  const hasHud = useCallUi((callUi) => callUi.hud !== null);
  const isConnecting = useVoice(isJoiningVoice);
  return hasHud || isConnecting;
}

/** A page that reloads itself would end the call. */
export function useHoldPageInCall(): void {
  const isInCall = useIsInCall();
  // A room that has lost its connection for a moment still has its record.
  const hasHud = useCallUi((callUi) => callUi.hud !== null);
  const isHeld = isInCall || hasHud;
  useEffect(() => (isHeld ? holdPage() : undefined), [isHeld]);
}

/** Reports activity during a call: who only talks touches nothing, and would soon count as idle. */
export function useCallActivityReports(): void {
  const isInCall = useIsInCall();
  const userId = useAuth((auth) => toId(auth.user?.id));
  useEffect(
    () =>
      isInCall && userId !== null
        ? subscribeSharedInterval(
            `taskbar:presence-activity:${userId}`,
            reportActivity,
            ACTIVITY_MS,
            { immediate: true },
          )
        : undefined,
    [isInCall, userId],
  );
}

function reportActivity(): void {
  if (socket.connected) {
    socket.emit("presence.activity");
  }
}
