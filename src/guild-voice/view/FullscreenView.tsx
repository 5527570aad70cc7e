/*
 * Draws the enlarged picture of one member, in a portal on the document body. The room view's
 * state decides everything: while it resolves to a target, the picture with its bar, controls and
 * member chips is mounted, and closing or choosing another member goes back through the view's
 * methods. The components here hold no state besides the reference to the dialog element.
 */
import { useRef } from "react";
import { createPortal } from "react-dom";
import { useOverlay } from "../../ui/overlay";
import { wheelSideways } from "../../ui/wheelSideways";
import { resolveStageLayoutMode } from "../../voice/stage/stageLayoutMode";
import { MemberChip } from "./MemberChip";
import { pictureClass } from "../../voice/stage/pictureClass";
import { RoomControls } from "./RoomControls";
import { resolveFullscreenTarget } from "./roomView";
import type { FullscreenTarget } from "./roomView";
import { StreamVideo } from "../../voice/stage/StreamVideo";
import { useRoomView, useVoiceRoom } from "../room/voiceRoomContext";
import "./FullscreenView.css";

/**
 * Worked out once when the module loads, since its arguments are constant.
 */
const { className: mode } = resolveStageLayoutMode({
  chatHidden: true,
  expanded: true,
  fullscreen: true,
});

/** One member's picture over the whole window, whatever page is open under it. */
export function FullscreenView() {
  const target = useRoomView(resolveFullscreenTarget);
  // Without a target nothing is mounted. React context passes through a portal, so useVoiceRoom
  // still works in Picture although its elements sit under the body.
  return target && createPortal(<Picture target={target} />, document.body);
}

function Picture({ target }: { target: FullscreenTarget }) {
  const { view } = useVoiceRoom();
  const boxRef = useRef<HTMLDialogElement>(null);
  // Always true, because Picture exists only while the picture is open.
  useOverlay(boxRef, true, view.closeFullscreen);
  const { userId, stream, name, isScreen, isLocal, screenBadge } = target;
  return (
    <div
      className="modal-backdrop voice-fullscreen-backdrop"
      role="presentation"
      onClick={({ target: pressed, currentTarget }) => {
        // Clicks inside the dialog bubble up to here too, with a deeper element as target; only a
        // press on the backdrop itself closes.
        if (pressed === currentTarget) view.closeFullscreen();
      }}
    >
      <dialog
        open
        ref={boxRef}
        className={`vl-stage-layout-server-fullscreen ${mode}`}
        aria-modal="true"
        aria-label={name}
        tabIndex={-1}
      >
        <header className="voice-fullscreen-bar">
          <b className="truncate" dir="auto">
            {name}
          </b>
          <span className="dm-call-inline-screen-badges">
            <span className="dm-call-inline-screen-quality">
              {isScreen ? screenBadge || "Экран" : "Камера"}
            </span>
            {isScreen && <span className="dm-call-inline-screen-live">В ЭФИРЕ</span>}
          </span>
          <button type="button" className="btn-ghost btn-small" onClick={view.closeFullscreen}>
            Закрыть
          </button>
        </header>
        <div
          className="vl-stage-layout-main"
          onContextMenu={(event) =>
            view.openUserMenu(event, { id: userId, isLocal }, isScreen ? "screen" : "voice")
          }
        >
          <StreamVideo
            stream={stream}
            className={`vl-stage-layout-main-video ${pictureClass({ isLocal, isScreenStream: isScreen })}`}
          />
        </div>
        <footer className="voice-fullscreen-bar">
          {!isScreen && <Participants activeId={userId} />}
          <RoomControls />
        </footer>
      </dialog>
    </div>
  );
}

/**
 * Shown under a camera picture and not under a screen. Choosing a chip calls openFullscreen with
 * that entry, which changes the target instead of opening a second dialog. The chip whose id
 * equals activeId is marked as the one in the large picture.
 */
function Participants({ activeId }: { activeId: number }) {
  const { view } = useVoiceRoom();
  const participants = useRoomView((now) => now.participants);
  return (
    <div ref={wheelSideways} className="dm-call-inline-mini-participants">
      {participants.map((entry) => (
        <MemberChip
          key={entry.id}
          entry={entry}
          isActive={entry.id === activeId}
          onSelect={view.openFullscreen}
        />
      ))}
    </div>
  );
}
