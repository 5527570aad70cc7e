/*
 * Builds the guild's voice room by laying its own way of starting and leaving over the shared
 * voice session, then attaches the followers that react to rights, push-to-talk, moves and
 * requests to join. One state store serves both the shared session and the finished room. Starting
 * clears the voice store's voiceLeft flag and leaving sets it, which is what joins without a press
 * are judged by.
 */
import type { SystemNotificationPayload } from "../../core/notices/notification";
import type { Id } from "../../core/records";
import { createVoiceRoom } from "../../voice/session/createVoiceRoom";
import { openByPress } from "../../voice/session/ownWishes";
import { hasPushToTalk } from "../../voice/settings/pttKey";
import type { RoomDependencies } from "../../voice/session/roomDependencies";
import { tellTalkBegins } from "../../voice/talkBegins";
import { joinAsAsked } from "./joinAsAsked";
import { guildRoomKind } from "./guildRoomKind";
import { createGuildRoomState } from "./guildRoomState";
import type { GuildVoiceRoom } from "./guildVoiceRoom";
import { tellWhoIsUnheard } from "./unheard";
import { followPushToTalk } from "./pushToTalk";
import { publishHud, tellShellOfVoice } from "./roomHud";
import { followMoves } from "./roomMoves";
import { followRights } from "./roomRights";

interface GuildRoomDependencies extends RoomDependencies {
  /** Ends a call that runs in a dialog. */
  readonly closeDmCall: (channelId: Id) => void;
  readonly tellUser: (notice: SystemNotificationPayload) => void;
}

/** Joins and leaves as the voice store says, until it is closed. */
export function createGuildVoiceRoom(dependencies: GuildRoomDependencies): GuildVoiceRoom {
  const { voice, callUi } = dependencies;
  const state = createGuildRoomState(dependencies.gatewayUrl);
  const shared = createVoiceRoom(dependencies, guildRoomKind(dependencies, state));
  const { session } = shared;

  const room: GuildVoiceRoom = {
    ...shared,
    state,
    startVoice({ chosenByUser = false } = {}) {
      const { connected, roomId } = state.getState();
      // Returns before anything is touched, so a needless start changes neither the wishes nor the
      // notice.
      if (connected || roomId === null) return Promise.resolve();
      if (chosenByUser) {
        tellTalkBegins();
        // Push-to-talk was switched on, but a phone has no key to hold: the microphone's button opens it.
        const speaksOnDemand = state.getState().settings.pushToTalk && !hasPushToTalk();
        // With push-to-talk on and hasPushToTalk() false, speaksOnDemand is true and the
        // microphone stays shut; in the other cases the press opens it.
        if (!speaksOnDemand) openByPress(state, "microphone");
        session.reconnectPending = false;
        state.setState({ notice: null });
      }
      const joining = shared.startVoice();
      // The join is not awaited, so the flag is cleared at once and not only when the join
      // succeeds.
      voice.getState().setVoiceLeft(false);
      return joining;
    },
    leaveChannel({ manual = true } = {}) {
      // With manual false this flag stays down, but voiceLeft below is set either way, and either
      // of them is enough for hasLeft.
      session.manualLeave = manual;
      session.reconnectPending = false;
      // What was wrong with the session is no reason for leaving it.
      room.tellError("server", null);
      voice.getState().setVoiceLeft(true);
      callUi.getState().clearHud("guild");
      // The list of users outlives the session, so the room can still show who is there; the
      // wishes survive only a leave that was not manual.
      room.cleanup(true, { preserveUsers: true, preserveWishes: !manual });
      const ownId = room.ownId();
      // Since cleanup kept the users, the member has to be taken out here: [1, 2] becomes [2] for
      // member 1.
      state.setState(({ users }) => ({
        users: users.filter((id) => id !== ownId),
        notice: null,
      }));
    },
  };

  followRights(room);
  followPushToTalk(room);
  followMoves(room);
  tellWhoIsUnheard(room, dependencies.tellUser);
  publishHud(room);
  tellShellOfVoice(room);
  // Comes last, so the other followers are already attached when this one can start a join.
  joinAsAsked(room);
  return room;
}
