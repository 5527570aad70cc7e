/*
 * Checks which texts become embedded media, which link of a text gets a preview card, and how
 * previews are cached, queued and shown. The tables call the pure functions directly; the later
 * tests go through the faked service and count or compare what it was asked. Time moves by setting
 * the clock, never by waiting.
 */
import { cleanup, render, screen, waitFor } from "@testing-library/react";
import axios from "axios";
import { afterEach, beforeEach, describe, expect, it, vi } from "vitest";
import { settled } from "../../core/aClock.testing";
import { fakeService, refused } from "../../core/api/fakeService.testing";
import type { FakeService } from "../../core/api/fakeService.testing";
import { extractEmbeddableMedia } from "./mediaLinks";
import { getLinkPreview, normalizeUrl, previewTargetOf } from "./linkPreviews";
import { MessageLinkPreview } from "./MessageLinkPreview";

/**
 * The preview cache lives as long as the module and isn't emptied between tests, so each test asks
 * about page names of its own.
 */
const page = (name: string) => `https://${name}.example/`;
const asking = (url: string) =>
  `GET ${axios.getUri({ url: "/messages/link-preview", params: { url } })}`;

// The extension must end the address or stand before "?" or "#", so "/x.png/view" fails. The
// address on the page's own origin does pass that check, and is turned down by `fileAddress`
// instead. Trimming and stripping take the spaces and ")." off the second text but leave its
// capitals alone.
it.each([
  ["https://a.ru/x.MP4#t=3", { url: "https://a.ru/x.MP4#t=3", type: "video" }],
  [" HTTP://a.ru/x.gif?s=2). ", { url: "HTTP://a.ru/x.gif?s=2", type: "image" }],
  ["look https://a.ru/x.gif", null],
  ["https://a.ru/x.png/view", null],
  [`${window.location.origin}/api/auth/me?requestKey=1&x=.png`, null],
  ["https://[/x.png", null],
  ["javascript:alert(1)//x.png", null],
  ["", null],
])("the message %j shows %j in place of its text", (text, media) => {
  expect(extractEmbeddableMedia(text)).toEqual(media);
});

it.each([
  ["see (https://a.ru/x).", "https://a.ru/x"],
  ["https://a.ru/x.png?size=2 https://b.ru", null],
  ['<a href="https://a.ru/x">', "https://a.ru/x"],
  ["www.a.ru", null],
])("of the text %j, the page at %j gets a card", (text, target) => {
  expect(previewTargetOf(text)).toBe(target);
});

it("a page is asked for under one spelling, and only on the web", () => {
  expect(normalizeUrl(" HTTPS://A.ru#top ")).toBe("https://a.ru/");
  expect(["ftp://a.ru", "javascript:alert(1)", "a.ru", "", null].map(normalizeUrl)).toEqual(
    Array.from({ length: 5 }, () => null),
  );
});

describe("a link's preview", () => {
  let service: FakeService;
  beforeEach(() => {
    // Only `Date` is faked, which the expiry of cached answers reads; real timers keep `findBy`
    // and `waitFor` working.
    vi.useFakeTimers({ toFake: ["Date"] });
    service = fakeService();
  });
  afterEach(() => {
    cleanup();
    vi.useRealTimers();
  });
  const later = (seconds: number) => vi.setSystemTime(Date.now() + seconds * 1000);

  it("is asked for once, then again after ten minutes, even when there is nothing to show", async () => {
    // A site name alone, without title, description or image, counts as nothing to show, and that
    // null is cached like any answer.
    service.answers[asking(page("empty"))] = { siteName: "Пусто" };
    // Both spellings normalise to one address, so the second call joins the request under way.
    expect(
      await Promise.all([getLinkPreview(page("empty")), getLinkPreview(page("EMPTY"))]),
    ).toEqual([null, null]);
    // An answer counts for 600 seconds: at 599 the cache still replies, at 601 the service is
    // asked again.
    later(599);
    await getLinkPreview(page("empty"));
    expect(service.asked).toHaveLength(1);
    later(2);
    await getLinkPreview(page("empty"));
    expect(service.asked).toHaveLength(2);
  });

  it("is tried again a minute after a failure", async () => {
    service.answers[asking(page("down"))] = refused(500);
    expect(await getLinkPreview(page("down"))).toBeNull();
    // A failure counts for 60 seconds, so 59 brings no new request and 61 does.
    later(59);
    await getLinkPreview(page("down"));
    expect(service.asked).toHaveLength(1);
    later(2);
    service.answers[asking(page("down"))] = { title: "Снова здесь" };
    expect(await getLinkPreview(page("down"))).toEqual({ title: "Снова здесь" });
  });

  it("waits for its turn while sites don't answer, the latest first", async () => {
    let giveUp = (): void => {};
    const silence = new Promise((_, reject) => (giveUp = () => reject(new Error("timeout"))));
    // These two take both places in the queue, which leaves "old" and "new" waiting.
    for (const name of ["mute", "deaf"]) service.answers[asking(page(name))] = () => silence;
    const looks = ["mute", "deaf", "old", "new"].map((name) => getLinkPreview(page(name)));
    await settled();
    expect(service.asked).toEqual(["mute", "deaf"].map((name) => asking(page(name))));
    // Failures free the places as answers do, and `getLinkPreview` turns them into null, so
    // waiting for all four can't reject.
    giveUp();
    await Promise.all(looks);
    // The waiting requests are taken from the end of the list.
    expect(service.asked.slice(2)).toEqual(["new", "old"].map((name) => asking(page(name))));
  });

  it("leads to the web only, whatever the previewed page says, and shows markup as text", async () => {
    service.answers[asking(page("evil"))] = {
      url: "javascript:alert(1)",
      sourceUrl: page("www.evil"),
      title: "<img src=x onerror=alert(1)>",
    };
    const { container } = render(<MessageLinkPreview text={page("evil")} />);
    const card = await screen.findByRole("link");
    expect(card.getAttribute("href")).toBe(page("www.evil"));
    expect(card.textContent).toBe("evil.example<img src=x onerror=alert(1)>evil.example");
    expect(container.querySelector("img")).toBeNull();
  });

  it("of an edited message follows its new link", async () => {
    service.answers[asking(page("one"))] = { url: page("one"), title: "Один" };
    service.answers[asking(page("two"))] = { url: page("two"), title: "Два" };
    const { rerender } = render(<MessageLinkPreview text={page("one")} />);
    await screen.findByText("Один");
    rerender(<MessageLinkPreview text={page("two")} />);
    await screen.findByText("Два");
    // Without a link there is no target, and the hook gives null whatever preview it still holds.
    rerender(<MessageLinkPreview text="без ссылки" />);
    await waitFor(() => expect(screen.queryByRole("link")).toBeNull());
  });
});
