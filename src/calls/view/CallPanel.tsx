/*
 * Lays out the call within its dialog. With somebody on the stage it shows the large picture and a
 * strip; otherwise it shows a row of people, with alerts and buttons below in both cases. Effects
 * tie the panel's element to focus, pointer and overlay handling, and the class names are worked
 * out from the call's status, the view and the stage.
 */
import { useEffect, useLayoutEffect, useRef } from "react";
import { leaveFocusAround } from "../../ui/leaveFocusAround";
import { useOverlay } from "../../ui/overlay";
import { resolveStageLayoutMode } from "../../voice/stage/stageLayoutMode";
import { useDmCall } from "../dmCallContext";
import { CallActions } from "./CallActions";
import { CallAlerts } from "./CallAlerts";
import { CallStage } from "./CallStage";
import { useCallView, useFullView, useOnStage, useOpenCallView } from "./callViewContext";
import { PeopleRow } from "./PeopleRow";
import { restWithPointer } from "./restWithPointer";
import { StageStrip } from "./StageStrip";
import "../../voice/stage/callStage.css";
import "./CallPanel.css";

/** The call on the page of its dialog: faces or pictures, what went wrong, and the buttons. */
export function CallPanel() {
  const { view, full } = useOpenCallView();
  const panelRef = useRef<HTMLElement>(null);
  const title = useDmCall((call) => call.callTitle);
  const onStage = useOnStage();
  const isExpanded = useFullView((now) => now.isExpanded);
  const className = usePanelClass();
  // The arrow function passes on what appear returns, which React takes as the effect's cleanup.
  useEffect(() => view.getState().appear(), [view]);
  // The section is rendered in every case, so the ref is filled before effects run.
  useEffect(() => restWithPointer(panelRef.current!), []);
  // Called by hand because the section's ref is already taken by panelRef. A layout effect is
  // cleaned up in the same commit that removes the panel, where a plain effect's cleanup may run
  // later.
  useLayoutEffect(() => leaveFocusAround(panelRef.current), []);
  useOverlay(panelRef, isExpanded, full.getState().collapse);
  return (
    <section ref={panelRef} className={className} aria-label={title} tabIndex={-1}>
      {onStage ? (
        <div className="dm-call-inline-pictures">
          <CallStage person={onStage} />
          <StageStrip />
        </div>
      ) : (
        <PeopleRow />
      )}
      <CallAlerts />
      <CallActions />
    </section>
  );
}

function usePanelClass(): string {
  const status = useDmCall(({ callState }) => callState.status);
  const { isExpanded, isFullscreen } = useFullView((now) => now);
  // An expanded or fullscreen panel counts as one without chat, whatever the user chose for the
  // chat.
  const isChatHidden = useCallView((now) => now.isChatHidden) || isExpanded || isFullscreen;
  const onStage = useOnStage();
  // A strip needs a second picture: with one person on video, 1 > 1 is false.
  const hasStrip = useCallView(({ people }) => people.filter((one) => one.hasVideo).length > 1);
  const mode = resolveStageLayoutMode({
    chatHidden: isChatHidden,
    expanded: isExpanded,
    fullscreen: isFullscreen,
  });
  // Conditions that don't hold leave false or null in the list, and the filter below removes them.
  // A camera on the stage beside an open chat, for example, gets the media, camera and compact
  // marks but not the fullscreen one.
  const marks = [
    "dm-call-inline",
    `dm-call-inline-${status}`,
    ...mode.classes,
    isFullscreen && "is-native-fullscreen",
    onStage && "is-screen-mode is-media-mode",
    onStage && !onStage.isScreenStream && "is-camera-stage",
    onStage && !isChatHidden && "is-compact-screen is-screen-open-chat",
    hasStrip && "has-screen-participants",
  ];
  return marks.filter(Boolean).join(" ");
}
