import { Volume2, VolumeX } from "lucide-react";
import { formatDisplayName } from "../../core/people/userTag";
import type { Id } from "../../core/records";
import { FloatingMenu } from "../../ui/menu/FloatingMenu";
import type { MenuEntry, MenuRange } from "../../ui/menu/menuEntry";
import { useEscape } from "../../ui/overlay";
import { useVoice } from "../../voice/VoiceProvider";
import { volumeOf } from "../../voice/settings/listeningPreferences";
import type { MemberMenuState } from "./roomView";
import { useRoomState, useRoomView, useVoiceRoom } from "../room/voiceRoomContext";

const VOLUME = {
  min: 0,
  max: 1,
  step: 0.05,
  format: (volume: number) => `${Math.round(volume * 100)}%`,
} satisfies Partial<MenuRange>;

/** How the user hears one member. Nobody else learns of it. */
export function ListeningMenu() {
  const menu = useRoomView(({ userMenu }) => userMenu);
  // Another member gets a menu of his own, which takes the focus anew.
  return menu && <Menu key={menu.userId} menu={menu} />;
}

function Menu({ menu }: { menu: MemberMenuState }) {
  const { userId, preferRole } = menu;
  const { room, view } = useVoiceRoom();
  const name = useMemberName(userId);
  const isMuted = useVoice(({ userMutes }) => userMutes[userId] === true);
  const toggleUserMute = useVoice((voice) => voice.toggleUserMute);
  const voiceVolume = useRoomState(({ userVolumes }) => volumeOf(userVolumes, userId));
  const screenSound = useScreenSound(userId);
  // Above the menu's own: it ends the picture over the whole window as well.
  useEscape(true, () => {
    view.closeUserMenu();
    view.closeFullscreen();
  });
  return (
    <FloatingMenu
      at={menu}
      label={preferRole === "screen" ? `${name} · Демонстрация` : name}
      hasTitle
      width={240}
      entries={[
        {
          ...VOLUME,
          label: "Звук участника",
          value: voiceVolume,
          onChange: (value) => room.output.updateUserVolume(userId, value),
        },
        screenSound,
        {
          label: isMuted ? "Включить звук" : "Заглушить",
          icon: isMuted ? Volume2 : VolumeX,
          staysOpen: true,
          onPress: () => toggleUserMute(userId),
        },
      ]}
      onClose={view.closeUserMenu}
    />
  );
}

function useScreenSound(userId: Id): MenuEntry | null {
  const { room } = useVoiceRoom();
  const isSharing = useRoomView(({ participants }) =>
    participants.some(({ id, isScreenStream }) => id === userId && isScreenStream),
  );
  const hasScreenAudio = useRoomState(({ remoteScreenAudioStreams }) =>
    remoteScreenAudioStreams.some((sound) => sound.userId === userId),
  );
  const volume = useRoomState(({ screenShareAudioVolumes }) =>
    volumeOf(screenShareAudioVolumes, userId),
  );
  if (hasScreenAudio) {
    return {
      ...VOLUME,
      label: "Звук демонстрации",
      value: volume,
      onChange: (value) => room.output.updateScreenShareAudioVolume(userId, value),
    };
  }
  return isSharing ? { note: "Звук демонстрации сейчас не передается отдельно." } : null;
}

function useMemberName(userId: Id): string {
  return useVoice(({ voiceMembers }) => {
    const member = voiceMembers.find(({ user }) => user?.id === userId);
    return member ? formatDisplayName(member.user) : "Пользователь";
  });
}
