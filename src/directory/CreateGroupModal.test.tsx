/*
 * Checks that a founding which ends while its window is closed is reported to the caller, who is
 * not asked to close anything. The modal is rendered closed and draws nothing, while the test
 * drives the founding through its store.
 */
import { act, cleanup, render } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";
import { settled } from "../core/aClock.testing";
import { fakeService } from "../core/api/fakeService.testing";
import type { Guild } from "../core/records";
import { AuthContext } from "../core/session/AuthProvider";
import { aSignedInSession } from "../core/session/aSession.testing";
import { CreateGroupModal } from "./CreateGroupModal";
import { foundingOf } from "./founding/guildFounding";

vi.mock("../core/gateway/socket");
afterEach(cleanup);

test("a server that is founded after its window was closed closes no other one", async () => {
  const founded: Guild = { id: 3, name: "Сад" };
  fakeService({ "GET /guilds": [], "POST /guilds": founded });
  const { session } = await aSignedInSession();
  const onClose = vi.fn<() => void>();
  const onFounded = vi.fn<(guild: Guild) => void>();
  render(
    <AuthContext value={session}>
      <CreateGroupModal isOpen={false} onClose={onClose} onFounded={onFounded} />
    </AuthContext>,
  );
  // The same session leads to the store that the rendered modal listens to, so `found` called here
  // reaches its subscription.
  const { goTo, setName, found } = foundingOf(session).getState();
  goTo("standard");
  setName("Сад");
  await act(async () => {
    await found();
    await settled();
  });
  expect(onFounded).toHaveBeenCalledWith(founded);
  expect(onClose).not.toHaveBeenCalled();
});
