import type { SystemNotificationPayload } from "../../core/notices/notification";
import { guildIdOf } from "../../core/recordFields";
import type { RoomError } from "../../voice/session/roomState";
import type { GuildVoiceRoom } from "./guildVoiceRoom";

/**
 * Whoever has no microphone any more, is put out of the room or can't be brought back, reads why in the room. On
 * another page he would talk on to nobody, and is told there.
 */
export function tellWhoIsUnheard(
  { state, dependencies: { voice }, follow }: GuildVoiceRoom,
  tellUser: (notice: SystemNotificationPayload) => void,
): void {
  function whyUnheard(): RoomError | undefined {
    const { failed, errors } = state.getState();
    const isOut = failed || voice.getState().voiceLeft;
    const subject = isOut ? "server" : "microphone";
    return errors.find(({ about }) => about === subject);
  }

  follow(
    // By the record and not by its text: after another press the same is told again.
    () => [whyUnheard()],
    (error) => {
      const { voiceChannel, voiceMode } = voice.getState();
      if (!error || voiceMode === "full") return;
      tellUser({
        title: "Голосовой канал",
        text: error.text,
        actionPath: `/guilds/${guildIdOf(voiceChannel)}`,
        collapseKey: "voice-room-unheard",
        category: "voice-room",
        desktop: false,
        isOwnDoing: true,
      });
    },
  );
}
