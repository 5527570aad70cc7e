/*
 * Draws the floating menu that sets how loud one member and his shared screen sound to the user,
 * or mutes him. The room's view decides whether a menu stands and for whom. The values shown come
 * from the room's state, and each slider or button hands its change to room.output, so the
 * components keep no copy of their own. A press or a scroll outside closes the menu through the
 * same view.
 */
import { useEffect, useRef } from "react";
import { createPortal } from "react-dom";
import { formatDisplayName } from "../../core/people/userTag";
import type { Id } from "../../core/records";
import { useOverlay } from "../../ui/overlay";
import { useVoice } from "../../voice/VoiceProvider";
import { volumeOf } from "../../voice/settings/listeningPreferences";
import type { MemberMenuState } from "./roomView";
import { useRoomState, useRoomView, useVoiceRoom } from "../room/voiceRoomContext";
import "./MemberMenu.css";

/** How the user hears one member. Nobody else learns of it. */
export function MemberMenu() {
  const menu = useRoomView(({ userMenu }) => userMenu);
  // Another member gets a menu of his own, which takes the focus anew.
  return menu && createPortal(<Menu key={menu.userId} menu={menu} />, document.body);
}

function Menu({ menu: { userId, x, y, preferRole } }: { menu: MemberMenuState }) {
  const { room, view } = useVoiceRoom();
  const boxRef = useRef<HTMLDialogElement>(null);
  const name = useMemberName(userId);
  // A member without an entry counts as heard: undefined === true gives false.
  const isMuted = useRoomState(({ userMutes }) => userMutes[userId] === true);
  // The screen and its sound are asked for apart. A sound stream brings the second slider, a
  // screen without one brings the caption, and with neither the menu has only the voice slider.
  const isSharing = useRoomView(({ participants }) =>
    participants.some(({ id, isScreenStream }) => id === userId && isScreenStream),
  );
  const hasScreenAudio = useRoomState(({ remoteScreenAudioStreams }) =>
    remoteScreenAudioStreams.some((sound) => sound.userId === userId),
  );
  const voiceVolume = useRoomState(({ userVolumes }) => volumeOf(userVolumes, userId));
  const screenVolume = useRoomState(({ screenShareAudioVolumes }) =>
    volumeOf(screenShareAudioVolumes, userId),
  );

  // Closing by this way drops the fullscreen picture too, while a press outside ends the menu
  // alone.
  useOverlay(boxRef, true, () => {
    view.closeUserMenu();
    view.closeFullscreen();
  });
  useEffect(() => {
    const closeOutside = ({ target }: Event): void => {
      // A target inside the box, such as a slider being dragged, leaves the menu open.
      if (!(target instanceof Node && boxRef.current?.contains(target))) view.closeUserMenu();
    };
    // Both listen in the capture phase: a scroll event doesn't bubble up from an inner list, and a
    // handler further down could stop a mousedown before it came here. Removal has to pass the
    // same flag, or the listeners would stay.
    window.addEventListener("mousedown", closeOutside, true);
    window.addEventListener("scroll", closeOutside, true);
    return () => {
      window.removeEventListener("mousedown", closeOutside, true);
      window.removeEventListener("scroll", closeOutside, true);
    };
  }, [view]);

  return (
    <dialog
      open
      ref={boxRef}
      className="menu is-floating context-menu voice-member-menu"
      style={{ left: x, top: y }}
      aria-label={name}
      tabIndex={-1}
    >
      <b className="truncate">
        {name}
        {preferRole === "screen" && " · Демонстрация"}
      </b>
      <Volume
        label="Звук участника"
        value={voiceVolume}
        onChange={(value) => room.output.updateUserVolume(userId, value)}
      />
      {hasScreenAudio && (
        <Volume
          label="Звук демонстрации"
          value={screenVolume}
          onChange={(value) => room.output.updateScreenShareAudioVolume(userId, value)}
        />
      )}
      {!hasScreenAudio && isSharing && (
        <p className="caption">Звук демонстрации сейчас не передается отдельно.</p>
      )}
      <button
        type="button"
        className="btn-ghost btn-small"
        onClick={() => room.output.toggleUserMute(userId)}
      >
        {isMuted ? "Включить звук" : "Заглушить"}
      </button>
    </dialog>
  );
}

/**
 * Looks the member up by his user's id, and falls back to a general word when the list doesn't
 * hold him, so the menu has a label either way.
 */
function useMemberName(userId: Id): string {
  return useVoice(({ voiceMembers }) => {
    const member = voiceMembers.find(({ user }) => user?.id === userId);
    return member ? formatDisplayName(member.user) : "Пользователь";
  });
}

interface VolumeProps {
  label: string;
  /** 0 to 1. */
  value: number;
  onChange: (value: number) => void;
}

function Volume({ label, value, onChange }: VolumeProps) {
  // The rounding hides binary fractions: 0.55 * 100 gives 55.00000000000001, which has to read
  // 55%.
  return (
    <label className="voice-volume">
      <span>{label}</span>
      <span className="muted tabular">{Math.round(value * 100)}%</span>
      <input
        type="range"
        min={0}
        max={1}
        step={0.05}
        value={value}
        onChange={(event) => onChange(event.target.valueAsNumber)}
      />
    </label>
  );
}
