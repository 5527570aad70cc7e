import { settled } from "../aClock.testing";
import { expect, vi } from "vitest";
import { createStore } from "zustand";
import type { FakeService } from "../api/fakeService.testing";
import { aGateway } from "../gateway/aGateway.testing";
import type { AuthUser } from "../records";
import { aUser } from "../session/aSession.testing";
import { createNotificationCentre } from "./notificationCentre";

/** For tests: the notification centre of a signed-in user, once what it loads at sign-in has come. */
export async function aSignedInCentre(
  service: FakeService,
  user = aUser({ id: 1 }),
  { connectsLate = false } = {},
) {
  const session = createStore<{ user: AuthUser | null }>(() => ({ user }));
  const { gateway, receive, connect, disconnect, sent, listenerCount } = aGateway();
  const centre = createNotificationCentre({
    session,
    gateway,
  });
  const end = centre.start();
  if (!connectsLate) connect();
  await vi.waitFor(() => expect(service.asked).toContain("GET /invites/pending"));
  await settled();
  return {
    session,
    receive,
    connect,
    disconnect,
    sent,
    listenerCount,
    end,
    notices: centre.notices,
    state: centre.notices.getState,
  };
}
