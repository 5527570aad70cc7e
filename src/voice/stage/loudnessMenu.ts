import type { Id } from "../../core/records";
import { useSlice } from "../../core/useSlice";
import type { MenuRange } from "../../ui/menu/menuEntry";
import type { MenuOrigin } from "../../ui/menu/menuPlace";
import { menuPointOf } from "../../ui/menu/useMenu";
import type { MenuGesture } from "../../ui/menu/useMenu";
import type { VoiceRoom } from "../session/voiceRoom";
import { volumeOf } from "../settings/listeningPreferences";
import type { ParticipantEntry } from "./participantEntry";

/** What of somebody the menu was opened on. */
export type LoudnessRole = "voice" | "screen";

/** The menu in which the user sets how he hears one of the others. */
export interface LoudnessMenuState {
  readonly userId: Id;
  readonly preferRole: LoudnessRole;
  readonly at: MenuOrigin;
}

/** Opens it from a button or a gesture. The user has none himself: there the browser's own opens. */
export function openLoudnessMenu(
  from: MenuGesture | HTMLElement,
  { id: userId, isLocal }: Pick<ParticipantEntry, "id" | "isLocal">,
  preferRole: LoudnessRole,
): LoudnessMenuState | null {
  if (isLocal) return null;
  if (from instanceof HTMLElement) return { userId, preferRole, at: from };
  from.preventDefault();
  from.stopPropagation();
  return { userId, preferRole, at: menuPointOf(from) };
}

const VOLUME = {
  min: 0,
  max: 1,
  step: 0.05,
  format: (volume: number) => `${Math.round(volume * 100)}%`,
} satisfies Partial<MenuRange>;

/** The sliders of its entries; null for the sound of a screen that isn't heard apart. */
export function useLoudness(
  { state, output }: Pick<VoiceRoom, "state" | "output">,
  userId: Id,
): { voice: MenuRange; screen: MenuRange | null } {
  const voice = useSlice(state, ({ userVolumes }) => volumeOf(userVolumes, userId));
  const screen = useSlice(state, (now) => volumeOf(now.screenShareAudioVolumes, userId));
  const hasScreenSound = useSlice(state, ({ remoteScreenAudioStreams }) =>
    remoteScreenAudioStreams.some((sound) => sound.userId === userId),
  );
  return {
    voice: {
      ...VOLUME,
      label: "Звук участника",
      value: voice,
      onChange: (value) => output.updateUserVolume(userId, value),
    },
    screen: hasScreenSound
      ? {
          ...VOLUME,
          label: "Звук демонстрации",
          value: screen,
          onChange: (value) => output.updateScreenShareAudioVolume(userId, value),
        }
      : null,
  };
}
