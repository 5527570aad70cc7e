/*
 * Draws the open voice room and ties its life to this component. The stores from the React
 * contexts go to a keeper, which gets rooms from `openRoom` and holds the current one. Whatever
 * stands in `keeper.current` is passed down through `VoiceRoomContext`, where the header, the
 * controls and the windows find it. While the keeper holds none, nothing is drawn.
 */
import { useContext, useEffect, useState } from "react";
import { useStore } from "zustand";
import { AuthContext } from "../core/session/AuthProvider";
import { useCallUiStore } from "../voice/CallUiProvider";
import { useVoiceStore } from "../voice/VoiceProvider";
import { createGuildVoiceRoom } from "./createGuildVoiceRoom";
import { FullscreenView } from "./FullscreenView";
import { InviteWindow } from "./InviteWindow";
import { keepVoiceRoom } from "./keepVoiceRoom";
import { MemberMenu } from "./MemberMenu";
import { MemberSounds } from "./MemberSounds";
import { pageSurroundings } from "./pageSurroundings";
import { RoomControls } from "./RoomControls";
import { RoomHeader } from "./RoomHeader";
import { roomInvites } from "./roomInvites";
import { RoomNotices } from "./RoomNotices";
import { RoomParticipants } from "./RoomParticipants";
import { RoomScreenPicker, roomScreenPicker } from "./RoomScreenPicker";
import type { RoomSurroundings } from "./roomSurroundings";
import { createRoomView } from "./roomView";
import { VoiceRoomContext } from "./voiceRoomContext";
import type { OpenRoom } from "./voiceRoomContext";
import "./VoicePanel.css";

/** The voice room: there is one as long as the voice context holds a channel. */
export default function VoicePanel() {
  const session = useContext(AuthContext);
  const voice = useVoiceStore();
  const callUi = useCallUiStore();
  if (!session) throw new Error("The voice room needs AuthProvider above it.");
  // Made once per mount, by the initializer. A keeper made anew at each drawing would lose hold of
  // the room that is open.
  const [keeper] = useState(() => keepVoiceRoom(voice, () => openRoom({ voice, callUi, session })));
  // What `follow` returns goes to React as the cleanup, so the following ends when the panel is
  // unmounted.
  useEffect(() => keeper.follow(), [keeper]);
  const open = useStore(keeper.current);
  return (
    open && (
      <VoiceRoomContext value={open}>
        <section className="panel voice-panel">
          <RoomHeader />
          <div className="voice-panel-body">
            <RoomNotices />
            <RoomParticipants />
          </div>
          <RoomControls />
          <MemberSounds />
        </section>
        <FullscreenView />
        <InviteWindow />
        <MemberMenu />
        <RoomScreenPicker />
      </VoiceRoomContext>
    )
  );
}

function openRoom(stores: Pick<RoomSurroundings, "voice" | "callUi" | "session">): OpenRoom {
  // The view, the invites and the picker are all built on this one room, so they see the same
  // state and belong to the same session.
  const room = createGuildVoiceRoom(pageSurroundings(stores));
  return {
    room,
    view: createRoomView(room),
    invites: roomInvites(room),
    picker: roomScreenPicker(room),
    close: room.close,
  };
}
