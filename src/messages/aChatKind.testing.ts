/*
 * Builds a chat kind for tests in which channel requests go out as events of the given gateway, so
 * that a test can read there what the chat has sent. History and uploads use the real channel API,
 * while steps without an event of their own are mocks. `satisfies` checks the shape but keeps the
 * exact types, so the mocks can still be examined as mocks.
 */
import { vi } from "vitest";
import { createStore } from "zustand";
import { channelMessages, uploadChannelAttachment } from "../core/api/channelMessages";
import type { Gateway } from "../core/gateway/listenTo";
import type { Id } from "../core/records";
import type { ChatKind, WritingRights } from "./chatKind";

/**
 * Undefined, because an event may come without a payload; the readers below then find no place and
 * no message.
 */
type Notice = { channelId: Id; messageId: Id } | undefined;

/** For tests: places like a guild's channels, without a guild around them. */
export function aChatKind(gateway: Gateway) {
  // Takes the event first and gives a function of the channel id, which is the shape that the
  // room's members need.
  const tell =
    (event: string) =>
    (channelId: Id): void => {
      // Nothing is emitted, or kept for later, while there is no connection.
      if (gateway.connected) gateway.emit(event, { channelId });
    };
  const Nothing = () => null;
  return {
    room: {
      prefix: "channel",
      join: tell("channel.join"),
      type: (channelId, isTyping) => void gateway.emit("channel.typing", { channelId, isTyping }),
      tellRead: tell("channel.read"),
      noteRead: vi.fn<(id: Id) => void>(),
      notice: {
        event: "channel.notify",
        id: (notice) => (notice as Notice)?.channelId ?? null,
        isShown: (notice, messages) =>
          messages.some(({ id }) => id === (notice as Notice)?.messageId),
      },
    },
    history: {
      ...channelMessages,
      onRefused: vi.fn<(id: Id, status: number) => void>(),
    },
    send: {
      // `files` is taken out so that it does not go along; only the key of the first file does, as
      // `fileUrl`, which is undefined without files. Text, sticker and reply pass unchanged.
      message(channelId, { files, ...next }) {
        gateway.emit("message.send", { channelId, ...next, fileUrl: files[0]?.key });
      },
      edit(channelId: Id, messageId: Id, content: string, title?: string) {
        gateway.emit("message.edit", { messageId, content, title, channelId });
      },
      remove: vi.fn<(id: Id, messageId: Id) => void>(),
      react: vi.fn<(id: Id, messageId: Id, emoji: string) => void>(),
      pin: vi.fn<(id: Id, messageId: Id, pinned: boolean) => void>(),
    },
    rights: createStore<WritingRights>(() => ({ canWrite: true, placeholder: "", hint: null })),
    files: {
      max: 1,
      // The address serves as the key, which is what `message` sends later. Without an address
      // there is no file.
      async upload(channelId: Id, ...file) {
        const { fileUrl, originalName } = await uploadChannelAttachment(channelId, ...file);
        return fileUrl ? { key: fileUrl, name: originalName } : null;
      },
      stayWithSticker: false,
      attachTitle: "",
      removeTitle: "",
      failed: "Не удалось загрузить файл.",
    },
    looks: {
      endPx: 16,
      filesOf: () => [],
      Author: Nothing,
      Text: Nothing,
      menuOf: () => ({
        canReply: true,
        canPin: true,
        canEdit: true,
        canDelete: true,
        canReact: true,
      }),
      texts: { loading: "", editPlaceholder: "" },
      profilerId: "chat-input:test",
    },
  } satisfies ChatKind;
}
