/*
 * Checks two pure functions of the stage: which entry gets the large picture, and which classes
 * the layout carries. The selection cases share a few small entries, and their order in each list
 * matters where two are of equal rank.
 */
import { expect, test } from "vitest";
import { resolveStageLayoutMode } from "./stageLayoutMode";
import { selectPrimaryStageEntry } from "./stageSelection";

const me = { id: 1, hasVideo: true, isLocal: true };
const myScreen = { ...me, isScreenStream: true };
const camera = { id: 2, hasVideo: true };
const screen = { id: 3, hasVideo: true, isScreenStream: true };
const otherScreen = { id: 4, hasVideo: true, isScreenStream: true };
const silent = { id: 5 };

// The choice "2" is text while the entry's id is the number 2, so both must be converted before
// they are compared. Choosing 5 falls back to the screen, since that entry has no video.
test.each([
  { what: "nobody's video", entries: [silent], primary: null },
  { what: "a shared screen before cameras", entries: [me, camera, screen], primary: screen },
  { what: "the first of two screens", entries: [otherScreen, screen], primary: otherScreen },
  { what: "the own screen before a camera", entries: [myScreen, camera], primary: myScreen },
  { what: "another's screen before the own", entries: [myScreen, screen], primary: screen },
  { what: "another's camera before the own", entries: [me, camera], primary: camera },
  { what: "the user's choice", entries: [screen, camera], selected: "2", primary: camera },
  { what: "no choice without video", entries: [screen, silent], selected: 5, primary: screen },
])("the stage shows $what", ({ entries, selected = null, primary }) => {
  expect(selectPrimaryStageEntry(entries, selected)).toBe(primary);
});

test("the stage's classes", () => {
  // Without flags the chat counts as open.
  expect(resolveStageLayoutMode().className).toBe("vl-stage-layout is-chat-open");
  const all = { chatHidden: true, expanded: true, fullscreen: true };
  expect(resolveStageLayoutMode(all).className).toBe(
    "vl-stage-layout is-chat-hidden is-expanded is-fullscreen",
  );
});
