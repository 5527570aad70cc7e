/*
 * Tests how names and the profile provider work together: what a name looks like with an effect, a
 * role's colour or a tag, and when a click on it opens a card. A mock stands in for the real card,
 * so the props it receives can be compared directly, and its one button calls `onClose`. The last
 * test leaves the provider out.
 */
import { cleanup, fireEvent, render, screen } from "@testing-library/react";
import type { ReactNode } from "react";
import { MemoryRouter } from "react-router";
import { afterEach, expect, test, vi } from "vitest";
import { AuthContext } from "../core/session/AuthProvider";
import { aSignedInSession } from "../core/session/aSession.testing";
import type { UserSummary } from "../core/records";
import {
  getProfileEffectMemberVariant,
  getProfileEffectThemeClass,
  hasProfileEffect,
} from "../ui/people/profileEffects";
import { UserName } from "../ui/people/UserName";
import { useUserProfile } from "../ui/people/userProfileContext";
import { UserProfileProvider } from "./UserProfileProvider";
import type { ProfileCardProps } from "./UserProfileModal";

// Vitest hoists this above the imports, so the session is built on the mocked socket module.
vi.mock("../core/gateway/socket");

const boris: Partial<UserSummary> = { id: 3, username: "Борис" };

// Names left over from an earlier test would be found by the next one's `screen` queries.
afterEach(cleanup);

/** Draws names where profiles can be opened; the card writes down what it was given. */
async function renderNames(names: ReactNode) {
  // The effect belongs to the session's user 7 alone; names drawn for that id can pick it up from
  // here.
  const { session } = await aSignedInSession({ id: 7, activeProfileEffect: "midnightOrbit" });
  const card = vi.fn<(props: ProfileCardProps) => ReactNode>(({ onClose }) => (
    <button onClick={onClose}>Закрыть</button>
  ));
  render(
    <AuthContext value={session}>
      <UserProfileProvider card={card}>{names}</UserProfileProvider>
    </AuthContext>,
    { wrapper: MemoryRouter },
  );
  return card;
}

// Spaces around a key are forgiven, a different case is not. "constructor" guards against a plain
// object lookup, which would find the inherited property and take it for an effect.
test.each([
  ["midnightOrbit", "profile-effect--ember-drake", "ember"],
  [" midnightOrbit ", "profile-effect--ember-drake", "ember"],
  ["midnightorbit", "", "none"],
  ["constructor", "", "none"],
  [null, "", "none"],
])("knows the look of the effect %s", (key, themeClass, variant) => {
  expect(getProfileEffectThemeClass(key)).toBe(themeClass);
  expect(getProfileEffectMemberVariant(key)).toBe(variant);
  expect(hasProfileEffect(key)).toBe(themeClass !== "");
});

// User 7 is passed without any effect, so the class can only come from the session. The effect
// removes the role's colour but leaves the rest of the style, here the weight of 700.
test("an effect outdoes a role's colour, and the user's own is known before the records are", async () => {
  const style = { color: "rgb(255, 0, 0)", fontWeight: 700 };
  await renderNames(
    <>
      <UserName user={boris} style={style} />
      <UserName user={{ id: 7, username: "Ира" }} style={style} />
      <UserName user={{ ...boris, preferredTag: "[ab c]", showProTag: false }} />
      <UserName user={{ username: "", tag: "[ab c]" }} />
    </>,
  );
  // In the order of rendering, as each name is a button here.
  const [plain, own, untagged, nameless] = screen.getAllByRole("button");
  expect(plain?.style.color).toBe(style.color);
  expect(own?.className).toContain("profile-effect--ember-drake");
  expect([own?.style.color, own?.style.fontWeight]).toEqual(["", "700"]);
  // `showProTag: false` hides the tag even though one is set.
  expect(untagged?.textContent).toBe("Борис");
  // The tag "[ab c]" is shown as ABC, and an empty username gives way to "User"; the text content
  // runs the two together.
  expect(nameless?.textContent).toBe("ABCUser");
});

test("a name opens one profile at a time, unless its caller or the page says no", async () => {
  // Calls `openProfile` without a user, which must leave an open card as it is.
  function Keep() {
    const { openProfile } = useUserProfile();
    return <button onClick={() => openProfile(null)}>Никто</button>;
  }
  const card = await renderNames(
    <>
      <UserName user={boris} />
      <UserName
        user={{ id: 4, username: "Вера" }}
        profileOptions={{ hideRoles: false, guildId: 5 }}
      />
      <UserName user={{ id: 5, username: "Меню" }} onClick={(event) => event.preventDefault()} />
      <UserName user={{ id: 6, username: "Текст" }} interactive={false} />
      <Keep />
    </>,
  );
  // A caller's handler that prevents the default keeps the card shut, and so does
  // `interactive={false}`.
  fireEvent.click(screen.getByText("Меню"));
  fireEvent.click(screen.getByText("Текст"));
  expect(card).not.toHaveBeenCalled();

  fireEvent.click(screen.getByText("Борис"));
  // Without options every field still arrives, filled with its default; roles are hidden unless
  // asked for. `lastCall` is used because the card may render more than once.
  expect(card.mock.lastCall?.[0]).toEqual({
    user: boris,
    roles: [],
    hideRoles: true,
    guildId: null,
    guildName: null,
    guildIsPro: null,
    voiceChannelName: null,
    voiceChannelId: null,
    onClose: expect.any(Function),
  });
  // Opened while the card of Борис is still there: the new profile replaces it, and the null that
  // follows changes nothing, so one close button remains.
  fireEvent.click(screen.getByText("Вера"));
  fireEvent.click(screen.getByText("Никто"));
  expect(screen.getAllByText("Закрыть")).toHaveLength(1);
  expect(card.mock.lastCall?.[0]).toMatchObject({ hideRoles: false, guildId: 5 });
  fireEvent.click(screen.getByText("Закрыть"));
  expect(screen.queryByText("Закрыть")).toBeNull();
});

test("where no profile opens, a name is plain text", async () => {
  const { session } = await aSignedInSession();
  render(
    <AuthContext value={session}>
      <UserName user={boris} />
    </AuthContext>,
  );
  expect(screen.getByText("Борис")).toBeDefined();
  expect(screen.queryByRole("button")).toBeNull();
});
