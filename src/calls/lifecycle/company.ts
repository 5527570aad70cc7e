import {
  ALONE_TOLD_MS,
  RETURN_ALONE_MS,
  SOLO_DM_CALL_TIMEOUT_MS,
} from "../../core/dialogs/callTimes";
import type { CallBase } from "./callBase";
import { connect, MISSED_CALL_WAITING_WARNING } from "./connecting";
import { closeCall } from "./ending";

export const SOLO_ROOM_WARNING =
  "Вы один в голосовой комнате. Если никто не подключится, звонок завершится через 3 минуты.";
const LOST = "Соединение потеряно, звонок завершён.";

/** Begins the conversation when somebody comes, and ends it when nobody comes any more. */
export function followCompany(call: CallBase): void {
  const { store, media, session, dependencies } = call;
  const { clock } = dependencies;

  function hasCompany(): boolean {
    const { users, remoteStreams } = media.getState();
    return remoteStreams.length > 0 || users.some((id) => id !== call.ownId());
  }
  const isIn = (): boolean =>
    store.getState().callState.status === "connected" && media.getState().connected;

  call.follow(
    () => [store.getState().callState.status === "outgoing" && hasCompany()],
    (isAnswered) => {
      if (isAnswered) connect(call);
    },
  );

  call.follow(
    () => [isIn() && hasCompany()],
    (isTalking) => {
      if (!isTalking) return undefined;
      const { callWarning } = store.getState();
      if (callWarning === MISSED_CALL_WAITING_WARNING || callWarning === SOLO_ROOM_WARNING) {
        store.setState({ callWarning: null });
      }
      const current = call.current();
      current.talkEndedAt = null;
      return () => {
        current.isCutOff = !media.getState().connected;
        // A machine that slept learns only now that its line has been gone for hours.
        const presentAt = session.getState()?.room.session.presentAt;
        current.talkEndedAt = (current.isCutOff && presentAt) || clock.now();
      };
    },
  );

  call.follow(
    () => [isIn() && !hasCompany()],
    (isAlone) => {
      if (!isAlone) return undefined;
      // Either the others have hung up meanwhile, or all have lost their lines and are on their way back.
      if (call.current().isCutOff) return clock.after(RETURN_ALONE_MS, endLost);
      const isTold = store.getState().callWarning === MISSED_CALL_WAITING_WARNING;
      const ends = [
        clock.after(ALONE_TOLD_MS, () => {
          if (!isTold) store.setState({ callWarning: SOLO_ROOM_WARNING });
        }),
        clock.after(SOLO_DM_CALL_TIMEOUT_MS, () => {
          const source = isTold ? "ring_expired" : "users-update";
          call.report("solo_room_timeout", { meta: { source } });
          closeCall(call, "solo_timeout", { details: { source } });
        }),
      ];
      return () => ends.forEach((end) => end());
    },
  );

  function endLost(): void {
    closeCall(call, "connection_lost", {
      notice: session.getState()?.room.session.refusal ?? LOST,
    });
  }
  // The session looks for a new one as long as there is hope.
  call.follow(
    () => [media.getState().failed],
    (hasFailed) => {
      if (hasFailed && call.current().hasStood) endLost();
    },
  );
}
