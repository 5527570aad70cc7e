/*
 * Checks what others see of a user, namely tag, name, badge and picture addresses, mostly with
 * input that is damaged or meant to mislead. Tag colours pass through `localStorage`, which is
 * emptied after each test. The media base is worked out while its module loads, so those tests set
 * up the page first and then import the module afresh.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { getUserBadge } from "./userBadge";
import {
  formatDisplayName,
  getUserTag,
  getUserTagColor,
  persistTagColors,
  readTagColorMap,
} from "./userTag";

afterEach(() => localStorage.clear());

describe("tags", () => {
  test("are shown bare and in capitals, unless the user hides them", () => {
    // Brackets and blanks are dropped, also inside the tag; if nothing is left, there is no tag.
    expect(getUserTag({ guildTag: " [a b] " })).toBe("AB");
    expect(getUserTag({ preferredTag: "[ ]" })).toBeNull();
    const shy = { username: "Аня", tag: "AB", tagColor: "#111111", showProTag: false };
    expect(getUserTag(shy)).toBeNull();
    expect(getUserTagColor(shy)).toBeNull();
  });

  test("take their colour from the user, else from the user's own guilds", () => {
    // Both the stored tag and the one looked up are brought to the same form, so " ab " is found
    // as "AB".
    persistTagColors([{ tag: " ab ", tagColor: " #abcdef " }, { tag: "cd" }]);
    expect(getUserTagColor({ tag: "ab" })).toBe("#abcdef");
    expect(getUserTagColor({ tag: "ab", tagColor: "#111111" })).toBe("#111111");
    // A blank colour of the user's own still counts as his answer, and the guild's is not used
    // instead.
    expect(getUserTagColor({ tag: "ab", tagColor: "  " })).toBeNull();
    persistTagColors([{ tag: "cd" }]);
    // A guild without a colour neither gets an entry nor clears those stored before.
    expect(readTagColorMap()).toEqual({ AB: "#abcdef" });
  });

  test("survive damaged storage", () => {
    // The first is not JSON at all; the others are, but hold no map.
    for (const stored of ["{", "5", "null"]) {
      localStorage.setItem("guildTagColors", stored);
      expect(getUserTagColor({ tag: "ab" })).toBeNull();
    }
  });
});

// Turning marks are removed, so the ending "gnp.exe" shows as it is. Hebrew letters get a pair of
// isolating marks around the name, and a name made only of marks falls back to "User".
test.each([
  [{ username: "Аня", guildTag: "НОЧЬ" }, "Аня"],
  [{ username: "фото\u202Egnp.exe" }, "фотоgnp.exe"],
  [{ username: "\u2067\u200FБорис\u2069" }, "Борис"],
  [{ username: "דנה" }, "\u2068דנה\u2069"],
  [{ username: "\u202E" }, "User"],
  [null, "User"],
])("%j is called %j", (user, name) => {
  expect(formatDisplayName(user)).toBe(name);
});

const past = "2020-01-01T00:00:00.000Z";
/**
 * With an end date, the date decides and not the flag: a past one takes PRO away, a future one
 * gives it despite `false`, and an unreadable one gives nothing.
 */
const future = "2999-01-01T00:00:00.000Z";
test.each([
  [{ isPartner: true, subscriptionPro: true }, "PARTNER"],
  [{ subscriptionPro: true, subscriptionProUntil: past, subscriptionPremium: true }, "PREMIUM"],
  [{ subscriptionPro: false, subscriptionProUntil: future }, "PRO"],
  [{ subscriptionPro: true, subscriptionProUntil: "soon" }, undefined],
])("%j wears %s", (tiers, label) => {
  expect(getUserBadge(tiers)?.label).toBe(label);
});

describe("media addresses", () => {
  /** The base is fixed when the client loads. */
  async function loadWith(query: string, shell?: object) {
    vi.stubGlobal("velmoraDesktop", shell);
    window.history.replaceState(null, "", `/${query}`);
    // Without this the import would return the module already loaded, with the base of an earlier
    // address.
    vi.resetModules();
    return import("./mediaUrl");
  }
  beforeEach(() => document.head.replaceChildren());
  afterEach(() => {
    window.history.replaceState(null, "", "/");
    vi.unstubAllEnvs();
  });

  test("lead to the media base, which the page's address may name inside a shell", async () => {
    const origin = window.location.origin;
    expect((await loadWith("")).resolveMediaUrl("uploads/a.png")).toBe(`${origin}/uploads/a.png`);
    // Only http and https are accepted from the address; otherwise the next source is used.
    expect((await loadWith("?media=ftp://cdn", {})).MEDIA_BASE).toBe(origin);
    expect((await loadWith("?media=https://cdn")).MEDIA_BASE, "anybody's link").toBe(origin);
    // The base loses its last slash and the path its blanks, so exactly one slash joins them.
    expect((await loadWith("?media=HTTPS://cdn/x/", {})).resolveMediaUrl(" /a.png ")).toBe(
      "HTTPS://cdn/x/a.png",
    );
    // The last slash goes first, as "/api" is only cut from the very end.
    vi.stubEnv("VITE_API_BASE", "https://velmora.test/api/");
    expect((await loadWith("")).MEDIA_BASE).toBe("https://velmora.test");
  });

  test("leave absolute addresses and inline pictures as they are", async () => {
    const { resolveMediaUrl } = await loadWith("");
    expect(resolveMediaUrl("data:image/png;base64,AB\n  CD")).toBe("data:image/png;base64,ABCD");
    expect(resolveMediaUrl("https://cdn/a.png")).toBe("https://cdn/a.png");
    expect(resolveMediaUrl("  ")).toBe("");
  });

  test("announce their origin once", async () => {
    const { preconnectMediaOrigin } = await loadWith("?media=https://cdn/x", {});
    preconnectMediaOrigin();
    // The second call finds the link with this origin and adds nothing.
    preconnectMediaOrigin();
    const links = [...document.head.querySelectorAll("link")];
    // The attribute holds the origin as written; the `href` property would add a slash.
    expect(links.map((link) => `${link.rel} ${link.getAttribute("href")}`)).toEqual([
      "preconnect https://cdn",
      "dns-prefetch https://cdn",
    ]);
  });
});
