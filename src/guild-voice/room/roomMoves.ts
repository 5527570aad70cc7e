import { guildIdOf, toId } from "../../core/recordFields";
import { toText } from "../../core/toText";
import { resolveVoiceMovePlan } from "../../voice/session/line/serviceOrders";
import type { VoiceMovePlan } from "../../voice/session/line/serviceOrders";
import { hasLeft, sessionFacts } from "../mayJoin";
import type { GuildVoiceRoom } from "./guildVoiceRoom";

/** How long the member can read why he was moved, from when he is connected there. */
const NOTICE_MS = 8000;

type ServiceEvent = Record<string, unknown>;

/** Goes where the service sends the member, or out. */
export function followMoves(room: GuildVoiceRoom): void {
  const { state, session, dependencies } = room;
  const { voice } = dependencies;

  function moveTo({ targetChannelId, targetGuildId, channelName, reasonMessage }: VoiceMovePlan) {
    room.leaveChannel({ manual: false });
    const { setVoiceChannel, requestFocus, requestJoin } = voice.getState();
    setVoiceChannel((previous) => {
      const isSameGuild = toId(previous?.guild?.id) === targetGuildId;
      return {
        ...previous,
        id: targetChannelId,
        name: channelName,
        type: "voice" as const,
        position: previous?.position ?? 0,
        guildId: targetGuildId,
        guild: isSameGuild ? previous?.guild : { id: targetGuildId },
      };
    });
    // The server's page shows it, where that is open. On any other page the room stays out of sight.
    requestFocus(targetChannelId);
    state.setState({ notice: reasonMessage });
    requestJoin("move");
  }

  /** Null when there is nowhere else to go. */
  function planFor(event: ServiceEvent | undefined): VoiceMovePlan | null {
    const { voiceChannel } = voice.getState();
    return resolveVoiceMovePlan({
      payload: event,
      currentChannelId: state.getState().roomId,
      activeVoiceSessionId: session.voiceSessionId,
      fallbackGuildId: guildIdOf(voiceChannel),
      fallbackChannelName: voiceChannel?.name,
    });
  }

  room.follow(
    () => [state.getState().connected, state.getState().notice],
    (connected, notice) => {
      if (!connected || notice === null) return undefined;
      return dependencies.clock.after(NOTICE_MS, () => state.setState({ notice: null }));
    },
  );
  // The reason for the last move says nothing about the next session.
  room.onClose(
    state.subscribe(({ connected }, previous) => {
      if (previous.connected && !connected) state.setState({ notice: null });
    }),
  );

  room.onClose(
    room.signalling.listen({
      moved(event?: ServiceEvent) {
        // The service has him in the room from his request to join, long before the session stands.
        const isIn = state.getState().connected || session.joining !== null;
        const plan = isIn && !hasLeft(sessionFacts(room)) ? planFor(event) : null;
        if (plan) moveTo(plan);
      },
      kicked(event?: ServiceEvent) {
        // A moderator's move also comes as "voice.moved", which is handled above.
        if (
          !room.isHere(event) ||
          hasLeft(sessionFacts(room)) ||
          event?.reasonCode === "member_moved"
        )
          return;
        const plan = planFor(event);
        if (plan) {
          moveTo(plan);
        } else {
          room.leaveChannel();
          room.tellError("server", toText(event?.reason) || "Доступ к голосовому каналу закрыт.");
        }
      },
    }),
  );
}
