/*
 * Turns the events of a voice session into reports, so that a first connection, a move to another
 * server and a recovery can be told apart. The same "ready" event ends all three, so two variables
 * remember what came before it. They live as long as the call and thus outlast a single session.
 * Listening ends when the call closes.
 */
import type { SessionEvent } from "../../voice/session/roomKind";
import type { CallBase } from "./callBase";

type Moving = Extract<SessionEvent, { type: "migrating" }>;

/** Reports how the session in the voice room fares. */
export function followSessionReports(call: CallBase): void {
  const { report, media, session, onSessionEvent, onClose } = call;
  /** Whether the next session replaces one that was lost, and the voice server to which the call moves. */
  let isBack = false;
  let moving: Moving | null = null;

  function onEvent(event: SessionEvent): void {
    // Read before the switch, because "reconnecting" and "ready" clear the move that they still
    // have to report.
    const to = moving && { targetNodeId: moving.nodeId, targetRegion: moving.region };
    switch (event.type) {
      case "migrating":
        // A second notice before "ready" replaces the target, so the later report names the newest
        // server.
        moving = event;
        report("dm_voice_migrate_received", {
          meta: { targetNodeId: event.nodeId, targetRegion: event.region },
        });
        break;
      case "reconnecting": {
        // A move that ends in a reconnection has failed. After "migrating", "reconnecting",
        // "ready" the reports are received, failed, reconnect_started and reconnect_succeeded, not
        // applied.
        if (to) report("dm_voice_migrate_failed", { meta: to });
        moving = null;
        isBack = true;
        const reason = media.getState().errors.find(({ about }) => about === "server")?.text;
        report("reconnect_started", { meta: { reason } });
        break;
      }
      case "ready":
        // A pending move goes before isBack, since its "ready" is the end of the move.
        if (to) report("dm_voice_migrate_applied", { meta: to });
        else if (isBack) report("reconnect_succeeded");
        else {
          const remoteProducerCount = session.getState()?.room.remoteMedia.producers.size;
          report("voice_session_ready", { meta: { remoteProducerCount } });
        }
        moving = null;
        isBack = false;
        break;
      case "failed":
        // isBack stays as it is, so a "ready" after a failed reconnection still counts as a
        // recovery.
        report(isBack ? "reconnect_failed" : "voice_join_failed", { error: event.error });
        break;
      case "transport": {
        const { direction: transport, state } = event;
        const details = { about: transport, meta: { transport, state } };
        // Other states, such as "new", are passed over without a report.
        if (state === "connected") report("transport_recovered", details);
        else if (state === "failed" || state === "disconnected") {
          report("transport_unstable", details);
        }
        break;
      }
      case "joined":
    }
  }

  onClose(onSessionEvent(onEvent));
}
