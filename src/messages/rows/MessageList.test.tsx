/*
 * Renders the list with no messages in it and checks the single text that stands in its place. The
 * last case has a call line and a failed load together: the failure has to win over showing the
 * call alone.
 */
import { cleanup, render } from "@testing-library/react";
import { afterEach, expect, test } from "vitest";
import { createStore } from "zustand";
import { aGateway } from "../../core/gateway/aGateway.testing";
import { aChatKind } from "../aChatKind.testing";
import { ChatContext } from "../chatContext";
import type { Chat } from "../createChat";
import { MessageList } from "./MessageList";

afterEach(cleanup);

const aCall = { id: "call", system: true, createdAt: "", content: "Звонок" } as const;

test.each([
  [{ failed: false, lines: [] }, "Сообщений пока нет."],
  [{ failed: true, lines: [] }, "Не удалось загрузить сообщения. Пробуем ещё раз..."],
  [{ failed: true, lines: [aCall] }, "Не удалось загрузить сообщения. Пробуем ещё раз..."],
])("a place without messages (%j) says %j", ({ failed, lines }, text) => {
  const kind = { ...aChatKind(aGateway().gateway), lines: createStore(() => ({ lines })) };
  const feed = createStore(() => ({
    placeId: 5,
    messages: [],
    loading: false,
    failed,
  }));
  // Kind and feed are all that the list reads while it has no rows to show, hence the cast.
  const { container } = render(
    <ChatContext value={{ kind, feed } as unknown as Chat}>
      <MessageList />
    </ChatContext>,
  );
  expect(container.textContent).toBe(text);
});
