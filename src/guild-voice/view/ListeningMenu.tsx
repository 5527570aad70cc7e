import { Volume2, VolumeX } from "lucide-react";
import { formatDisplayName } from "../../core/people/userTag";
import type { Id } from "../../core/records";
import { FloatingMenu } from "../../ui/menu/FloatingMenu";
import type { MenuEntry } from "../../ui/menu/menuEntry";
import { useEscape } from "../../ui/overlay";
import { useVoice } from "../../voice/VoiceProvider";
import { useLoudness } from "../../voice/stage/loudnessMenu";
import type { LoudnessMenuState } from "../../voice/stage/loudnessMenu";
import { useRoomView, useVoiceRoom } from "../room/voiceRoomContext";

/** How the user hears one member. Nobody else learns of it. */
export function ListeningMenu() {
  const menu = useRoomView(({ userMenu }) => userMenu);
  // Another member gets a menu of his own, which takes the focus anew.
  return menu && <Menu key={menu.userId} menu={menu} />;
}

function Menu({ menu }: { menu: LoudnessMenuState }) {
  const { userId, preferRole } = menu;
  const { room, view } = useVoiceRoom();
  const name = useMemberName(userId);
  const isMuted = useVoice(({ userMutes }) => userMutes[userId] === true);
  const toggleUserMute = useVoice((voice) => voice.toggleUserMute);
  const { voice, screen } = useLoudness(room, userId);
  const silentScreen = useSilentScreen(userId);
  // Above the menu's own: it ends the picture over the whole window as well.
  useEscape(true, () => {
    view.closeUserMenu();
    view.closeFullscreen();
  });
  return (
    <FloatingMenu
      at={menu.at}
      label={preferRole === "screen" ? `${name} · Демонстрация` : name}
      hasTitle
      width={240}
      entries={[
        voice,
        screen ?? silentScreen,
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

/** There is a screen, and its sound is not heard apart. */
function useSilentScreen(userId: Id): MenuEntry | null {
  const isSharing = useRoomView(({ participants }) =>
    participants.some(({ id, isScreenStream }) => id === userId && isScreenStream),
  );
  return isSharing ? { note: "Звук демонстрации сейчас не передается отдельно." } : null;
}

function useMemberName(userId: Id): string {
  return useVoice(({ voiceMembers }) => {
    const member = voiceMembers.find(({ user }) => user?.id === userId);
    return member ? formatDisplayName(member.user) : "Пользователь";
  });
}
