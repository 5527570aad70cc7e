import type { SystemNotificationPayload } from "../../core/notices/notification";
import { guildIdOf } from "../../core/recordFields";
import type { GuildVoiceRoom } from "./guildVoiceRoom";

/**
 * Whoever is put out of the room, or can't be brought back, reads why in the room. On another page he would talk
 * on to nobody, and is told there.
 */
export function tellWhoIsPutOut(
  { state, dependencies: { voice }, follow }: GuildVoiceRoom,
  tellUser: (notice: SystemNotificationPayload) => void,
): void {
  function whyOut(): string | null {
    const { failed, errors } = state.getState();
    const isOut = failed || voice.getState().voiceLeft;
    return (isOut && errors.find(({ about }) => about === "server")?.text) || null;
  }

  follow(
    () => [whyOut()],
    () => {
      const text = whyOut();
      const { voiceChannel, voiceMode } = voice.getState();
      if (text === null || voiceMode === "full") return;
      tellUser({
        title: "Голосовой канал",
        text,
        actionPath: `/guilds/${guildIdOf(voiceChannel)}`,
        collapseKey: "voice-room-end",
        category: "voice-room",
        desktop: false,
        isOwnDoing: true,
      });
    },
  );
}
