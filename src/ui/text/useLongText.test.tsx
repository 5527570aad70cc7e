/*
 * Runs useLongText on a real state, so an edit goes through the setter and comes back as the
 * field's next value.
 */
import { act, renderHook } from "@testing-library/react";
import { useState } from "react";
import { expect, test } from "vitest";
import { useLongText } from "./useLongText";

function edit(written: string) {
  const { result } = renderHook(() => {
    const [text, setText] = useState(written);
    return { text, field: useLongText(text, setText) };
  });
  return result;
}

// 300 lines of 19 characters make 5700, within the field's 8000 characters and 400 lines.
test("a field holds all of a text that a person has written", () => {
  const result = edit("Строка за строкой.\n".repeat(300));
  expect(result.current.field).toMatchObject({ value: result.current.text, note: "" });
});

test("of a text without end the beginning is changed, and the rest stays", () => {
  // The field gets "a" and the first 400 breaks; the other 899,600 and the "b" are the rest that
  // an edit is joined to.
  const result = edit(`a${"\n".repeat(900_000)}b`);
  expect(result.current.field.note).not.toBe("");
  act(() => result.current.field.onText(`Ещё${result.current.field.value}`));
  expect(result.current.text === `Ещёa${"\n".repeat(900_000)}b`).toBe(true);
  act(() => result.current.field.onText(""));
  expect(result.current.field.value).toBe("");
});
