import { useEffect, useLayoutEffect } from "react";
import type { ComponentType, ReactNode } from "react";
import { useLocation } from "react-router";
import { DmCallOverlay } from "../calls/DmCallOverlay";
import { DmCallProvider } from "../calls/DmCallProvider";
import { DialogRoomsProvider } from "../core/dialogs/DialogRoomsProvider";
import { connectSocket, disconnectSocket } from "../core/gateway/socket";
import { createDevLogger } from "../core/log/devLog";
import { NotificationsProvider } from "../core/notices/NotificationsProvider";
import { FriendsProvider } from "../core/people/FriendsProvider";
import { MoodProvider } from "../core/people/MoodProvider";
import { OnlineProvider } from "../core/presence/OnlineProvider";
import { GuildVoiceInviteOverlay } from "../guild-voice/GuildVoiceInviteOverlay";
import { VoiceHost } from "../guild-voice/VoiceHost";
import { OutboxProvider } from "../messages/outbox/OutboxProvider";
import { UserProfileProvider } from "../profiles/UserProfileProvider";
import { PHONE_LAYOUT, useMediaQuery } from "../ui/useMediaQuery";
import { CallUiProvider } from "../voice/CallUiProvider";
import { VoiceProvider } from "../voice/VoiceProvider";
import { useCallActivityReports, useHoldPageInCall } from "./call/callPresence";
import { MobileBottomNav } from "./MobileBottomNav";
import { NotificationsToasts } from "./notices/NotificationsToasts";
import { followAppearance, followViewport } from "../ui/pageFlags";
import { ProExpiryReminder } from "./ProExpiryReminder";
import { Taskbar } from "./taskbar/Taskbar";
import { UpdateBanner } from "./updates/UpdateBanner";
import { TextWindow } from "../ui/text/TextWindow";
import { WindowTitleBar } from "../ui/title-bar/WindowTitleBar";

const routingLogger = createDevLogger("Routing/Utils");

/** What the frame's user has on every page. Each stands above those that need it. */
const LIVING_HERE: readonly ComponentType<{ children: ReactNode }>[] = [
  OnlineProvider,
  NotificationsProvider,
  VoiceProvider,
  CallUiProvider,
  DialogRoomsProvider,
  FriendsProvider,
  MoodProvider,
  DmCallProvider,
  UserProfileProvider,
  OutboxProvider,
];

/**
 * The frame around every signed-in page but an invitation's. It stays mounted when the page changes, and goes with its
 * user: whatever lives here has one user and one connection for all its life.
 */
export default function AppLayout({ children }: { children: ReactNode }) {
  return LIVING_HERE.reduceRight<ReactNode>(
    (inside, Provider) => <Provider>{inside}</Provider>,
    <>
      <Screen>{children}</Screen>
      <VoiceHost />
      <DmCallOverlay />
      <GuildVoiceInviteOverlay />
      <ProExpiryReminder />
      <Connection />
    </>,
  );
}

/**
 * The gateway is connected for as long as the frame lives. Until it has connected everybody above listens: the service
 * tells only once who is there or who calls. It stands last, so that it ends after the others have said their last.
 */
function Connection(): null {
  useEffect(() => {
    connectSocket();
    return disconnectSocket;
  }, []);
  return null;
}

function Screen({ children }: { children: ReactNode }) {
  const isPhone = useMediaQuery(PHONE_LAYOUT);
  const { pathname } = useLocation();
  // Before the first paint, so that nothing is seen in another theme or size.
  useLayoutEffect(followAppearance, []);
  useLayoutEffect(followViewport, []);
  useRoutingLog();
  useHoldPageInCall();
  useCallActivityReports();

  return (
    <div className="app-shell">
      <WindowTitleBar />
      <UpdateBanner />
      <NotificationsToasts />
      <div className="app-shell-body">
        <div className="app-shell-content">
          {children}
          <TextWindow key={pathname} />
          {/* The voice room is drawn into this from outside, so it must be there from the start. */}
          <div id="voice-panel-host" className="voice-panel-host" />
        </div>
      </div>
      {isPhone ? <MobileBottomNav /> : <Taskbar />}
    </div>
  );
}

function useRoutingLog(): void {
  const { pathname, search } = useLocation();
  useEffect(() => {
    routingLogger.info(`transitionTo - ${pathname}${search}`);
  }, [pathname, search]);
}
