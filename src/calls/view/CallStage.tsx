/*
 * Shows one person's picture in large, with a toolbar over it and a name below. The video reports
 * its shape, which sets the proportions of the place around it. Whether the person's shared screen
 * has sound is worked out once and decides both about the context menu and about a button in the
 * toolbar. Volume menus and the chat go through the view's store, and the large view through a
 * store of its own.
 */
import { Maximize2, MessagesSquare, Minimize2, MonitorUp, Volume2 } from "lucide-react";
import { useState } from "react";
import type { CSSProperties, MouseEvent } from "react";
import { Avatar } from "../../ui/Avatar";
import { IconButton } from "../../ui/IconButton";
import { pictureClass } from "../../voice/stage/pictureClass";
import { StatusMarks } from "../../voice/stage/StatusMarks";
import { StreamVideo } from "../../voice/stage/StreamVideo";
import { useDmCallMedia } from "../dmCallContext";
import type { ParticipantEntry } from "../../voice/stage/participantEntry";
import { useCallView, useFullView, useOpenCallView, usePersonStatus } from "./callViewContext";
import "./CallStage.css";

/**
 * Holds the place until the video has told its real shape.
 */
const USUAL_RATIO = 16 / 9;

/** Somebody's picture in large, with what can be done about it. */
export function CallStage({ person }: { person: ParticipantEntry }) {
  const { view } = useOpenCallView();
  // Worked out here and passed down, so that the context menu and the toolbar button agree.
  const hasScreenSound = useHasScreenSound(person);
  const [ratio, setRatio] = useState(USUAL_RATIO);
  const { name, stream } = person;
  // The ratio goes to the style sheet as a custom property, which CSSProperties doesn't know,
  // hence the cast. Without screen sound the handler for the context menu opens nothing.
  return (
    <div className="dm-call-inline-place" style={{ "--dm-screen-aspect": ratio } as CSSProperties}>
      <div
        className="dm-call-inline-stage"
        onContextMenu={(event) =>
          hasScreenSound && view.getState().openVolumeMenu(event, person, "screen")
        }
      >
        {stream && (
          <StreamVideo stream={stream} className={pictureClass(person)} onShape={setRatio} />
        )}
        <Toolbar person={person} hasScreenSound={hasScreenSound} />
        <span className="dm-call-inline-stage-name">
          <Avatar image={person.avatarUrl} name={person.initials} />
          <span className="truncate" dir="auto">
            {name}
          </span>
          <StatusMarks {...usePersonStatus(person)} isCompact />
        </span>
      </div>
    </div>
  );
}

interface ToolbarProps {
  person: ParticipantEntry;
  hasScreenSound: boolean;
}

/**
 * Which buttons appear depends on the person and on the view: nobody gets a voice volume for
 * himself, and the chat button goes while the panel is expanded or fullscreen, since the chat
 * counts as hidden then anyway.
 */
function Toolbar({ person, hasScreenSound }: ToolbarProps) {
  const { view, full } = useOpenCallView();
  const isChatHidden = useCallView((now) => now.isChatHidden);
  const isExpanded = useFullView((now) => now.isExpanded);
  const isFullscreen = useFullView((now) => now.isFullscreen);
  // Takes the role first and returns the click handler, so both volume buttons share it. The menu
  // is given the pressed button here, whereas the context menu above gives it the mouse event.
  const openVolume =
    (role: "voice" | "screen") =>
    ({ currentTarget }: MouseEvent<HTMLElement>): void =>
      view.getState().openVolumeMenu(currentTarget, person, role);
  return (
    <div className="dm-call-inline-toolbar" role="toolbar" aria-label="Изображение">
      {!isExpanded && !isFullscreen && (
        <IconButton
          className="picture-button"
          label={isChatHidden ? "Показать чат" : "Скрыть чат"}
          icon={MessagesSquare}
          onClick={view.getState().toggleChatVisibility}
        />
      )}
      <span className="dm-call-inline-screen-badges">
        <span className="dm-call-inline-screen-quality">
          {person.isScreenStream ? person.screenBadge : "Камера"}
        </span>
        {person.isScreenStream && <span className="dm-call-inline-screen-live">В ЭФИРЕ</span>}
      </span>
      {!person.isLocal && (
        <IconButton
          className="picture-button"
          label="Громкость голоса участника"
          icon={Volume2}
          onClick={openVolume("voice")}
        />
      )}
      {hasScreenSound && (
        <IconButton
          className="picture-button"
          label="Громкость звука демонстрации"
          icon={MonitorUp}
          onClick={openVolume("screen")}
        />
      )}
      <IconButton
        className="picture-button"
        label={isExpanded ? "Свернуть" : "На весь экран"}
        icon={isExpanded ? Minimize2 : Maximize2}
        onClick={() => void full.getState().toggle()}
      />
    </div>
  );
}

/** Somebody else shares his screen, and its sound with it. */
function useHasScreenSound({ id, isLocal, isScreenStream }: ParticipantEntry): boolean {
  // Screen sound has its own list of streams, apart from the voices, so a person who is merely
  // talking isn't found here.
  const isHeard = useDmCallMedia((media) =>
    media.remoteScreenAudioStreams.some(({ userId }) => userId === id),
  );
  // All three must hold. Somebody whose shared screen is silent gives false, and so does the
  // user's own screen.
  return !isLocal && isScreenStream && isHeard;
}
