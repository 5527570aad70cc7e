import { expect, test, vi } from "vitest";
import { placeAtButton, placeAtPointer } from "./menuPlace";

const size = { width: 280, height: 320 };

test.each([
  ["at the pointer", [1024, 768], [300, 200], { left: 300, top: 200, side: "right" }],
  ["above it near the bottom", [1024, 768], [1014, 758], { left: 736, top: 438, side: "left" }],
  ["in the corner of a low window", [1024, 300], [300, 90], { left: 300, top: 8, side: "inside" }],
] as const)("a menu opens %s", (_, [width, height], [x, y], expected) => {
  vi.stubGlobal("innerWidth", width);
  vi.stubGlobal("innerHeight", height);
  expect(placeAtPointer({ x, y }, size)).toEqual(expected);
});

test.each([
  ["below its button", [1440, 900], [250, 60], { left: 260, top: 68, side: "right" }],
  ["inside on the right", [800, 900], [700, 60], { left: 508, top: 68, side: "left" }],
  ["above a button at the bottom", [1440, 900], [250, 880], { left: 260, top: 520 }],
  ["lifted where neither fits", [1440, 360], [250, 60], { left: 260, top: 28 }],
  ["with its submenu inside", [390, 844], [280, 120], { left: 98, top: 128, side: "inside" }],
] as const)("a menu stands %s", (_, [width, height], [left, bottom], expected) => {
  vi.stubGlobal("innerWidth", width);
  vi.stubGlobal("innerHeight", height);
  expect(placeAtButton({ left, bottom, top: bottom - 32 }, size)).toMatchObject(expected);
});
