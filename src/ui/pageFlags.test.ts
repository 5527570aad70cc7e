import { afterEach, expect, test } from "vitest";
import { followAppearance, followViewport } from "./pageFlags";

let end = (): void => {};
afterEach(() => {
  end();
  document.body.replaceChildren();
});

function aPhone(height: number) {
  const resize = (innerHeight: number): string | undefined => {
    Object.assign(window, { innerHeight });
    window.dispatchEvent(new Event("resize"));
    return document.body.dataset.keyboard;
  };
  resize(height);
  end = followViewport(true);
  const field = document.body.appendChild(document.createElement("textarea"));
  return { resize, field };
}

test("the keyboard is there until the window has its height back", () => {
  const { resize, field } = aPhone(800);
  field.focus();
  expect(resize(440)).toBe("true");
  field.blur();
  expect(resize(400)).toBe("true");
  expect(resize(800)).toBe("false");
});

test("what else makes the window lower is no keyboard, also after one has come and gone", () => {
  const { resize, field } = aPhone(800);
  expect(resize(500)).toBe("false");
  field.focus();
  expect(resize(490)).toBe("false");
  expect(resize(250)).toBe("true");
  expect(resize(490)).toBe("false");
});

test("a theme that another tab has stored is worn here too", () => {
  end = followAppearance();
  localStorage.setItem("uiTheme", "light");
  window.dispatchEvent(new StorageEvent("storage", { key: "uiTheme", newValue: "light" }));
  localStorage.removeItem("uiTheme");
  expect(document.body.dataset.theme).toBe("light");
});
