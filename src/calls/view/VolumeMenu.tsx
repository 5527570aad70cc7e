import { FloatingMenu } from "../../ui/menu/FloatingMenu";
import type { MenuRange } from "../../ui/menu/menuEntry";
import { volumeOf } from "../../voice/settings/listeningPreferences";
import { useDmCallMedia, useDmCallSession } from "../dmCallContext";
import type { VolumeMenuState } from "./callView";
import { useCallView, useOpenCallView } from "./callViewContext";

const VOLUME = {
  min: 0,
  max: 1,
  step: 0.05,
  buttonStep: 0.1,
  format: (volume: number) => `${Math.round(volume * 100)}%`,
} satisfies Partial<MenuRange>;

/** How loud the user hears one of the others, and the sound of his screen. */
export function VolumeMenu() {
  const menu = useCallView(({ volumeMenu }) => volumeMenu);
  return menu && <Menu key={`${menu.userId} ${menu.preferRole}`} menu={menu} />;
}

function Menu({ menu: { userId, preferRole, at } }: { menu: VolumeMenuState }) {
  const { view } = useOpenCallView();
  const output = useDmCallSession()?.room.output;
  const voice = useDmCallMedia(({ userVolumes }) => volumeOf(userVolumes, userId));
  const screen = useDmCallMedia((media) => volumeOf(media.screenShareAudioVolumes, userId));
  const hasScreenSound = useDmCallMedia((media) =>
    media.remoteScreenAudioStreams.some((sound) => sound.userId === userId),
  );
  return (
    <FloatingMenu
      at={at}
      label={preferRole === "screen" ? "Громкость демонстрации и участника" : "Громкость участника"}
      hasTitle
      width={320}
      entries={[
        hasScreenSound
          ? {
              ...VOLUME,
              label: "Звук демонстрации",
              value: screen,
              onChange: (value) => output?.updateScreenShareAudioVolume(userId, value),
            }
          : null,
        {
          ...VOLUME,
          label: "Звук участника",
          value: voice,
          onChange: (value) => output?.updateUserVolume(userId, value),
        },
      ]}
      onClose={view.getState().closeVolumeMenu}
    />
  );
}
