/*
 * Draws the volume menu from two sources: the call view says for whom and where it is open, the
 * room supplies the loudness controls. It needs both, so it is gone as soon as either is.
 */
import { FloatingMenu } from "../../ui/menu/FloatingMenu";
import type { VoiceRoom } from "../../voice/session/voiceRoom";
import { useLoudness } from "../../voice/stage/loudnessMenu";
import type { LoudnessMenuState } from "../../voice/stage/loudnessMenu";
import { useDmCallSession } from "../dmCallContext";
import { useCallView, useOpenCallView } from "./callViewContext";

const BUTTONS = { buttonStep: 0.1 };

/** How loud the user hears one of the others, and the sound of his screen. */
export function VolumeMenu() {
  const menu = useCallView(({ volumeMenu }) => volumeMenu);
  const room = useDmCallSession()?.room;
  // The key changes with the person and with the role, so going from "2 voice" to "2 screen"
  // mounts a new menu.
  return menu && room && <Menu key={`${menu.userId} ${menu.preferRole}`} {...{ menu, room }} />;
}

function Menu({ menu, room }: { menu: LoudnessMenuState; room: VoiceRoom }) {
  const { view } = useOpenCallView();
  // The voice entry is there in either role; the screen's comes before it when there is one.
  const { voice, screen } = useLoudness(room, menu.userId);
  const isOfScreen = menu.preferRole === "screen";
  return (
    <FloatingMenu
      at={menu.at}
      label={isOfScreen ? "Громкость демонстрации и участника" : "Громкость участника"}
      hasTitle
      width={320}
      entries={[screen && { ...screen, ...BUTTONS }, { ...voice, ...BUTTONS }]}
      onClose={view.getState().closeVolumeMenu}
    />
  );
}
