import type { CallBase } from "./callBase";
import { MISSED_CALL_WAITING_WARNING } from "./connecting";
import type { Connecting } from "./connecting";
import type { ClosePeer } from "./ending";

export const SOLO_DM_CALL_TIMEOUT_MS = 180_000;
/** A caller comes into the call himself at once, or has given up. */
const CALLER_EXPECTED_MS = 20_000;
export const SOLO_ROOM_WARNING =
  "Вы один в голосовой комнате. Если никто не подключится, звонок завершится через 3 минуты.";

/** Begins the conversation when somebody comes, ends it when nobody comes any more, and hears of other clients. */
export function followCompany(
  call: CallBase,
  closePeer: ClosePeer,
  connect: Connecting["connect"],
): void {
  const { store, media, dependencies } = call;
  const { rooms, clock } = dependencies;

  function hasCompany(): boolean {
    const { users, remoteStreams } = media.getState();
    return remoteStreams.length > 0 || users.some((id) => id !== call.ownId());
  }

  call.follow(
    () => [store.getState().callState.status, hasCompany()],
    () => {
      if (store.getState().callState.status === "outgoing" && hasCompany()) connect();
    },
  );

  /** A room that can't be reached any more is as good as an empty one. */
  const isLost = (): boolean => !media.getState().connected && call.current().hasStood;
  call.follow(
    () => [store.getState().callState.status, hasCompany(), isLost()],
    () => {
      const { callState, callWarning } = store.getState();
      if (callState.status !== "connected") return undefined;
      const isAlone = media.getState().connected && !hasCompany();
      const isWarned = callWarning === MISSED_CALL_WAITING_WARNING;
      if (isAlone && !isWarned) store.setState({ callWarning: SOLO_ROOM_WARNING });
      if (hasCompany() && (isWarned || callWarning === SOLO_ROOM_WARNING)) {
        store.setState({ callWarning: null });
      }
      if (!isAlone && !isLost()) return undefined;
      return clock.after(SOLO_DM_CALL_TIMEOUT_MS, () => {
        call.report("solo_room_timeout");
        closePeer("solo_timeout");
      });
    },
  );

  // A client whose line was away has heard neither the answer nor the end.
  call.follow(
    () => [store.getState().callState, rooms.getState().voiceStates],
    () => {
      const { status, dialogId, callId } = store.getState().callState;
      const voice = dialogId === null ? null : rooms.getState().voiceStates.get(dialogId);
      if (status !== "incoming" || !voice) return undefined;
      const isRunning = voice.callId === callId && voice.userIds.length > 0;
      if (isRunning && voice.userIds.some((id) => id === call.ownId())) {
        closePeer("answered_elsewhere");
      } else if (isRunning) {
        call.current().hasRun = true;
      } else if (call.current().hasRun) {
        closePeer("remote_end");
      } else {
        return clock.after(CALLER_EXPECTED_MS, () => closePeer("remote_end"));
      }
      return undefined;
    },
  );
}
