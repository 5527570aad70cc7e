import type { VoiceRoom } from "../../voice/session/voiceRoom";
import type { GuildRoomStore } from "./guildRoomState";

/** The one guild voice room of the client, from the choice of a channel until it is given up. */
export interface GuildVoiceRoom extends VoiceRoom {
  readonly state: GuildRoomStore;
  /** `chosenByUser`: he has pressed for this channel, which opens his microphone. Other joins leave it as it is. */
  readonly startVoice: (options?: { chosenByUser?: boolean }) => Promise<void>;
  /**
   * Leaves the channel; the room stays on screen and offers to join again. With `manual` false it is only on its
   * way to another channel: it may join by itself, and the member sends what he sent before.
   */
  readonly leaveChannel: (options?: { manual?: boolean }) => void;
}
