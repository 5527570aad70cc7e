/*
 * Puts the voice room on the page and joins it to the stores around it. A keeper, made once per
 * mounted panel, calls openRoom when it needs a room and publishes the result in a store. The
 * panel draws nothing while that store is empty, and otherwise gives the open room to all its
 * parts through one context. The windows and menus stand beside the section but inside the
 * context, so they reach the same room.
 */
import { UserPlus } from "lucide-react";
import { useContext, useEffect, useState } from "react";
import { useStore } from "zustand";
import type { StoreApi } from "zustand";
import { NotificationsContext } from "../../core/notices/NotificationsProvider";
import type { NotificationsContextValue } from "../../core/notices/NotificationsProvider";
import { AuthContext } from "../../core/session/AuthProvider";
import { useCallUiStore } from "../../voice/CallUiProvider";
import { forceDmCallClose } from "../../voice/forceDmCallClose";
import { pageDependencies } from "../../voice/session/pageDependencies";
import type { RoomDependencies } from "../../voice/session/roomDependencies";
import { MemberSounds } from "../../voice/stage/MemberSounds";
import { useVoiceStore, useVoice } from "../../voice/VoiceProvider";
import { InviteWindow } from "../invites/InviteWindow";
import { roomInvites } from "../invites/roomInvites";
import { createGuildVoiceRoom } from "../room/createGuildVoiceRoom";
import { keepVoiceRoom } from "../room/keepVoiceRoom";
import { VoiceRoomContext, useRoomState, useVoiceRoom } from "../room/voiceRoomContext";
import type { OpenRoom } from "../room/voiceRoomContext";
import { FullscreenView } from "./FullscreenView";
import { ListeningMenu } from "./ListeningMenu";
import { RoomControls } from "./RoomControls";
import { RoomNotices } from "./RoomNotices";
import { RoomParticipants } from "./RoomParticipants";
import { RoomScreenPicker, roomScreenPicker } from "./RoomScreenPicker";
import { createRoomView } from "./roomView";
import "./VoicePanel.css";

/** The voice room: there is one as long as the voice context holds a channel. */
export default function VoicePanel() {
  const session = useContext(AuthContext);
  const voice = useVoiceStore();
  const callUi = useCallUiStore();
  const notices = useContext(NotificationsContext);
  if (!session) throw new Error("The voice room needs AuthProvider above it.");
  // The initializer runs for the first render's state only, so the keeper outlives later renders.
  // The room is therefore opened with the stores and the session that were at hand then.
  const [keeper] = useState(() =>
    keepVoiceRoom(voice, () => openRoom({ voice, callUi, session }, notices)),
  );
  // Following starts after mounting, and what follow returns becomes the effect's cleanup.
  useEffect(() => keeper.follow(), [keeper]);
  // Subscribes to the keeper's store, so a room that opens or goes redraws the panel.
  const open = useStore(keeper.current);
  return (
    open && (
      <VoiceRoomContext value={open}>
        <section className="panel voice-panel" tabIndex={-1}>
          <RoomHeader />
          <div className="voice-panel-body">
            <RoomNotices />
            <div className="voice-people">
              <RoomParticipants />
            </div>
          </div>
          <RoomControls />
          <MemberSounds room={open.room} />
        </section>
        <FullscreenView />
        <InviteWindow />
        <ListeningMenu />
        <RoomScreenPicker />
      </VoiceRoomContext>
    )
  );
}

/**
 * The room comes first because the view, the invitations and the picker are each built on it. They
 * have to be replaced together: a view of one room beside the picker of another would act on
 * different states.
 */
function openRoom(
  stores: Pick<RoomDependencies, "voice" | "callUi" | "session">,
  notices: StoreApi<NotificationsContextValue>,
): OpenRoom {
  const room = createGuildVoiceRoom({
    ...pageDependencies(stores),
    closeDmCall: forceDmCallClose,
    // The notices store is read at each call, so the message goes through the function it holds at
    // that moment.
    tellUser: (notice) => notices.getState().pushSystemNotification(notice),
  });
  return {
    room,
    view: createRoomView(room),
    invites: roomInvites(room),
    picker: roomScreenPicker(room),
    close: room.close,
  };
}

function RoomHeader() {
  const { invites } = useVoiceRoom();
  const name = useVoice(({ voiceChannel }) => voiceChannel?.name);
  const connected = useRoomState((room) => room.connected);
  return (
    <header className="voice-panel-header">
      <h1 className="truncate">Голосовой канал: {name || "канал"}</h1>
      {connected && (
        <button type="button" className="btn-ghost btn-small" onClick={invites.open}>
          <UserPlus aria-hidden size={18} strokeWidth={1.75} />
          <span>Добавить участника</span>
        </button>
      )}
    </header>
  );
}
