/*
 * Draws a piece of the interface inside the contexts that it reads, with a memory router in place
 * of the browser's address. The session comes first, because the notices store is made for its
 * user's id. The voice and call stores come from their own providers, so a small component inside
 * these picks them up during the render. Tests get the stores back to change and read them
 * directly.
 */
import { render } from "@testing-library/react";
import type { ReactNode } from "react";
import { createMemoryRouter, RouterProvider } from "react-router";
import { vi } from "vitest";
import { aDmCall } from "../calls/aDmCall.testing";
import { DmCallContext } from "../calls/dmCallContext";
import { aGateway } from "../core/gateway/aGateway.testing";
import { createNoticesStore } from "../core/notices/noticesStore";
import { NotificationsContext } from "../core/notices/NotificationsProvider";
import { FriendsContext } from "../core/people/FriendsProvider";
import { createFriends } from "../core/people/friendsStore";
import type { AuthUser } from "../core/records";
import { aSignedInSession } from "../core/session/aSession.testing";
import { AuthContext } from "../core/session/AuthProvider";
import { CallUiProvider, useCallUiStore } from "../voice/CallUiProvider";
import type { CallUiStore } from "../voice/CallUiProvider";
import { useVoiceStore, VoiceProvider } from "../voice/VoiceProvider";
import type { VoiceStore } from "../voice/VoiceProvider";

/** For tests: draws a piece of the signed-in frame and gives the stores that it draws from. */
export async function renderInFrame(
  piece: ReactNode,
  { user, path = "/homepage" }: { user?: Partial<AuthUser>; path?: string } = {},
) {
  const signedIn = await aSignedInSession(user);
  const call = aDmCall();
  const notices = createNoticesStore(signedIn.value().user!.id);
  // System notices are only recorded by a mock here, whatever the piece does to cause one.
  notices.setState({ pushSystemNotification: vi.fn<() => void>() });
  const friends = createFriends(aGateway().gateway);
  // Empty until `Stores` has rendered, hence the cast; reading it earlier gives undefined.
  const stores = {} as { voice: VoiceStore; callUi: CallUiStore };
  function Stores() {
    Object.assign(stores, { voice: useVoiceStore(), callUi: useCallUiStore() });
    return null;
  }
  // The one route matches every address, so the piece stays mounted while navigation changes the
  // path.
  const router = createMemoryRouter([{ path: "*", element: piece }], { initialEntries: [path] });
  const view = render(
    <AuthContext value={signedIn.session}>
      <VoiceProvider>
        <CallUiProvider>
          <DmCallContext value={call}>
            <NotificationsContext value={notices}>
              <FriendsContext value={friends}>
                <Stores />
                <RouterProvider router={router} />
              </FriendsContext>
            </NotificationsContext>
          </DmCallContext>
        </CallUiProvider>
      </VoiceProvider>
    </AuthContext>,
  );
  // `path` is a function because the location changes: each call reads the router's current one.
  // The spread of `stores` copies its fields, so it has to follow the render.
  return { ...signedIn, ...stores, notices, call, view, path: () => router.state.location };
}
