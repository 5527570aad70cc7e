import type { StoreApi } from "zustand";
import { guildIdOf, toId } from "../../core/recordFields";
import { whenChanged } from "../../core/whenChanged";
import type { VoiceStore } from "../../voice/voiceStore";
import type { SettingsWindowState } from "./guildSettingsStore";
import type { GuildState } from "./guildState";

/**
 * What the guild's page gives to the voice room, until the returned function is called: a place to be seen, and
 * the names of the people in it.
 */
export function hostVoiceRoom(
  guild: StoreApi<GuildState>,
  voice: VoiceStore,
  settings: StoreApi<SettingsWindowState>,
): () => void {
  const { setVoiceMode, setVoiceMembers } = voice.getState();

  /** The room shows itself where its channel is open, unless the settings cover it. */
  function modeOfRoom(): "full" | "hidden" {
    const { activeChannel } = guild.getState();
    const { voiceChannel } = voice.getState();
    const isOpen = activeChannel?.type === "voice" && activeChannel.id === toId(voiceChannel?.id);
    return isOpen && !settings.getState().isOpen ? "full" : "hidden";
  }

  function shareMembers(): void {
    const { guildId, members } = guild.getState();
    const { voiceChannel } = voice.getState();
    if (voiceChannel && guildIdOf(voiceChannel) === guildId && members.length > 0) {
      setVoiceMembers(members);
    }
  }

  const ends = [
    whenChanged(
      [guild, voice, settings],
      () => [modeOfRoom(), voice.getState().voiceMode],
      (mode) => setVoiceMode(mode),
    ),
    whenChanged(
      [guild, voice],
      () => [guild.getState().members, voice.getState().voiceChannel],
      shareMembers,
    ),
  ];
  return () => {
    for (const end of ends) end();
    setVoiceMode("hidden");
  };
}
