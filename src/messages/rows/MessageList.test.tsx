import { cleanup, render } from "@testing-library/react";
import { afterEach, expect, test } from "vitest";
import { createStore } from "zustand";
import { aGateway } from "../../core/gateway/aGateway.testing";
import { aChatKind } from "../aChatKind.testing";
import { ChatContext } from "../chatContext";
import type { Chat } from "../createChat";
import { MessageList } from "./MessageList";

afterEach(cleanup);

test.each([
  [false, "Сообщений пока нет."],
  [true, "Не удалось загрузить сообщения. Пробуем ещё раз..."],
])("a place without messages (failed: %j) says %j", (failed, text) => {
  const kind = aChatKind(aGateway().gateway);
  const feed = createStore(() => ({
    placeId: 5,
    messages: [],
    loading: false,
    failed,
  }));
  const { container } = render(
    <ChatContext value={{ kind, feed } as unknown as Chat}>
      <MessageList />
    </ChatContext>,
  );
  expect(container.textContent).toBe(text);
});
