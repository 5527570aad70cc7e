import { expect, test } from "vitest";
import { createFullView } from "./fullView";

test("the screen is given back also when the call ends while it is being filled", async () => {
  let filledBy: Element | null = null;
  Object.defineProperty(document, "fullscreenElement", { get: () => filledBy });
  // As browsers do it: they tell of it only in the next frame.
  Object.assign(document.documentElement, {
    requestFullscreen: async () => void (filledBy = document.documentElement),
  });
  Object.assign(document, { exitFullscreen: async () => void (filledBy = null) });
  const full = createFullView().getState();
  const end = full.follow();
  const filled = full.toggle();
  // This collapses before the page is filled; toggle later finds the window no longer expanded and
  // collapses once more.
  end();
  await filled;
  expect(filledBy).toBeNull();
});
