import type { VoiceRoom } from "../../voice/session/voiceRoom";
import type { GuildRoomStore } from "./guildRoomState";

/** The one guild voice room of the client, from the choice of a channel until it is given up. */
export interface GuildVoiceRoom extends VoiceRoom {
  readonly state: GuildRoomStore;
  /** What the user chose himself opens his microphone; any other join leaves it as it is. */
  readonly startVoice: (options?: { chosenByUser?: boolean }) => Promise<void>;
  /**
   * Leaves the channel; the room stays open and shows that. Unless it was the member's own doing, the
   * room may join by itself afterwards.
   */
  readonly leaveChannel: (options?: { manual?: boolean }) => void;
}
