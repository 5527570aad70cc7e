/*
 * Builds the menu entries of one message from three sources: the rights that the chat kind grants,
 * what the message carries, and the actions of the composer and overlays stores. Stores are read
 * at the moment of the call without subscribing, so whoever shows the menu has to call again when
 * the message, a rate or a right changes.
 */
import { Download, Pencil, Pin, PinOff, Reply, Trash2 } from "lucide-react";
import type { MenuEntry } from "../../ui/menu/menuEntry";
import type { Chat } from "../createChat";
import type { OpenMessageMenu } from "../overlaysStore";
import { DEFAULT_REACTION_EMOJIS } from "../picker/emojiCatalog";
import { saveImageFile } from "../saveImageFile";
import {
  clampPlaybackRate,
  formatPlaybackRate,
  MAX_PLAYBACK_RATE,
  MIN_PLAYBACK_RATE,
  PLAYBACK_RATE_STEP,
} from "../sound/playbackRate";

type Subject = Pick<OpenMessageMenu, "message" | "image">;

/** What the menu of a message offers the reader; nothing at all without a right to any of it. */
export function messageMenuEntries(
  { message, image }: Subject,
  { kind, composer, overlays }: Pick<Chat, "kind" | "composer" | "overlays">,
): MenuEntry[] {
  // Comes before the rights are asked: a deleted message offers nothing, whatever they say.
  if (message.deletedAt) return [];
  const { menuOf, filesOf, moreEntries, askToDelete } = kind.looks;
  const { canReply, canPin, canEdit, canDelete, canReact } = menuOf(message);
  const { startReply, pin, startEditing, deleteMessage, react } = composer.getState();
  const { playbackRates, setPlaybackRate } = overlays.getState();
  const isPinned = Boolean(message.pinnedAt);
  const hasSound = filesOf(message).some((file) => file.kind === "audio");
  // An entry that does not apply leaves a falsy value in its slot, dropped at the end, so the
  // order written here is the order shown.
  const entries: (MenuEntry | null | false | undefined)[] = [
    hasSound && {
      label: "Скорость воспроизведения",
      value: playbackRates.get(message.id) ?? 1,
      min: MIN_PLAYBACK_RATE,
      max: MAX_PLAYBACK_RATE,
      step: PLAYBACK_RATE_STEP,
      format: formatPlaybackRate,
      // A rate of 0 or NaN becomes 1 before clamping; clamping alone could not be relied on to
      // turn NaN into a number.
      onChange: (rate) => setPlaybackRate(message.id, clampPlaybackRate(rate || 1)),
    },
    canReply && { label: "Ответить", icon: Reply, onPress: () => startReply(message) },
    image && {
      label: "Сохранить изображение",
      icon: Download,
      onPress: () => void saveImageFile(image.url, image.name),
    },
    canPin && {
      label: isPinned ? "Открепить" : "Закрепить",
      icon: isPinned ? PinOff : Pin,
      // Asks for the opposite of the state seen when the entries were built, in keeping with the
      // label.
      onPress: () => pin(message.id, !isPinned),
    },
    canEdit && { label: "Редактировать", icon: Pencil, onPress: () => startEditing(message) },
    canDelete && {
      label: "Удалить",
      icon: Trash2,
      isDanger: true,
      // A kind that brings its own question takes over the deletion entirely; without one the
      // message is deleted at once.
      onPress: () => (askToDelete ? askToDelete(message) : deleteMessage(message.id)),
    },
    ...(moreEntries?.(message) ?? []),
    canReact && {
      row: DEFAULT_REACTION_EMOJIS.map((emoji) => ({
        label: emoji,
        onPress: () => react(message.id, emoji),
      })),
    },
  ];
  return entries.filter((entry) => Boolean(entry)) as MenuEntry[];
}
