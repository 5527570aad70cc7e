import { Maximize2, MessagesSquare, Minimize2, MonitorUp, Volume2 } from "lucide-react";
import type { LucideIcon } from "lucide-react";
import { useState } from "react";
import type { CSSProperties, MouseEvent } from "react";
import { Avatar } from "../../ui/Avatar";
import { pictureClass } from "../../voice/stage/pictureClass";
import { StatusMarks } from "../../voice/stage/StatusMarks";
import { StreamVideo } from "../../voice/stage/StreamVideo";
import { useDmCallMedia } from "../DmCallProvider";
import type { CallPerson } from "./callPeople";
import { useCallView, useFullView, useOpenCallView, usePersonStatus } from "./callViewContext";
import "./CallStage.css";

const USUAL_RATIO = 16 / 9;

/** Somebody's picture in large, with what can be done about it. */
export function CallStage({ person }: { person: CallPerson }) {
  const { view } = useOpenCallView();
  const hasScreenSound = useHasScreenSound(person);
  const [ratio, setRatio] = useState(USUAL_RATIO);
  const { name, stream } = person;
  return (
    <div
      className="dm-call-inline-stage"
      style={{ "--dm-screen-aspect": ratio } as CSSProperties}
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
        <span className="truncate">{name}</span>
        <StatusMarks {...usePersonStatus(person)} isCompact />
      </span>
    </div>
  );
}

interface ToolbarProps {
  person: CallPerson;
  hasScreenSound: boolean;
}

function Toolbar({ person, hasScreenSound }: ToolbarProps) {
  const { view, full } = useOpenCallView();
  const isChatHidden = useCallView((now) => now.isChatHidden);
  const isExpanded = useFullView((now) => now.isExpanded);
  const isFullscreen = useFullView((now) => now.isFullscreen);
  const openVolume =
    (role: "voice" | "screen") =>
    ({ currentTarget }: MouseEvent<HTMLElement>): void =>
      view.getState().openVolumeMenu(currentTarget, person, role);
  return (
    <div className="dm-call-inline-toolbar" role="toolbar" aria-label="Изображение">
      {!isExpanded && !isFullscreen && (
        <PictureButton
          title={isChatHidden ? "Показать чат" : "Скрыть чат"}
          Icon={MessagesSquare}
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
        <PictureButton
          title="Громкость голоса участника"
          Icon={Volume2}
          onClick={openVolume("voice")}
        />
      )}
      {hasScreenSound && (
        <PictureButton
          title="Громкость звука демонстрации"
          Icon={MonitorUp}
          onClick={openVolume("screen")}
        />
      )}
      <PictureButton
        title={isExpanded ? "Свернуть" : "На весь экран"}
        Icon={isExpanded ? Minimize2 : Maximize2}
        onClick={() => void full.getState().toggle()}
      />
    </div>
  );
}

interface ButtonProps {
  title: string;
  Icon: LucideIcon;
  onClick: (event: MouseEvent<HTMLElement>) => void;
}

function PictureButton({ title, Icon, onClick }: ButtonProps) {
  return (
    <button
      type="button"
      className="dm-call-inline-picture-button"
      title={title}
      aria-label={title}
      onClick={onClick}
    >
      <Icon aria-hidden size={18} strokeWidth={1.75} />
    </button>
  );
}

/** Somebody else shares his screen, and its sound with it. */
function useHasScreenSound({ id, isLocal, isScreenStream }: CallPerson): boolean {
  const isHeard = useDmCallMedia((media) =>
    media.remoteScreenAudioStreams.some(({ userId }) => userId === id),
  );
  return !isLocal && isScreenStream && isHeard;
}
