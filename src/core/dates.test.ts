/*
 * Checks the written forms of a date, and that what is no date gives an empty text.
 */
import { expect, test } from "vitest";
import {
  formatDate,
  formatExactTime,
  formatFullDate,
  formatShortDateTime,
  formatTime,
} from "./dates";

test("dates are in Russian whatever the browser speaks, and the reader's own", () => {
  // Months count from 0, so 2 is March. The parts are local time, which makes the results the same
  // in every time zone.
  const written = new Date(2024, 2, 5, 4, 7, 9);
  expect(formatDate(written)).toBe("05.03.2024");
  expect(formatExactTime(written.toISOString())).toBe("05.03.2024, 04:07:09");
  expect(formatShortDateTime(written.getTime())).toBe("05.03, 04:07");
  expect(formatFullDate(written)).toBe("5 марта 2024 г. в 04:07");
  expect([formatTime(null), formatTime("soon"), formatTime("")]).toEqual(["", "", ""]);
});
