/*
 * Holds the fixed catalogue of permission keys with their Russian wording, in two lists of titled
 * groups. The longer list is for roles and gives each permission a label and a description; the
 * shorter one is for a single channel or category and has short labels only. Every key of the
 * shorter list also stands in the longer one, though under other groups: video and streaming sit
 * with the voice permissions for a role, but under "Медиа" for a channel. A count and a flat list
 * are worked out from the groups once, when the module loads, so the groups are the one place to
 * edit.
 */
import type { PermissionKey } from "../core/records";

/**
 * One permission as a role shows it. The key is what code compares and stores; the two texts are
 * for display, so rewording them changes no one's rights.
 */
export interface PermissionItem {
  readonly key: PermissionKey;
  readonly label: string;
  /**
   * One sentence under the label. AccessPermission has no such field, so text that a channel needs
   * must fit in its label.
   */
  readonly description: string;
}

interface PermissionGroup {
  /**
   * Keep it unique within the list: PermissionList uses the title of a group as its React key and
   * remembers closed groups by it, so two groups with one title would open and close together.
   */
  readonly title: string;
  /**
   * The order here is the order on the screen, and a key should stand in one group only.
   */
  readonly items: readonly PermissionItem[];
}

/** All that a role can allow, in the order in which it is shown. */
export const PERMISSION_GROUPS: readonly PermissionGroup[] = [
  {
    title: "Сервер",
    items: [
      {
        key: "guild.manage",
        label: "Управление сервером",
        description: "Редактирование сервера и общих настроек.",
      },
      {
        key: "guild.invite",
        label: "Приглашение участников",
        description: "Создавать ссылки-приглашения и отправлять инвайты друзьям.",
      },
    ],
  },
  {
    title: "Каналы",
    items: [
      {
        key: "channel.view",
        label: "Просмотр каналов",
        description: "Доступ к каналам сервера.",
      },
      {
        key: "channel.create",
        label: "Создание каналов",
        description: "Создавать каналы и категории.",
      },
      {
        key: "channel.manage",
        label: "Управление каналами",
        description: "Редактировать каналы и категории.",
      },
      {
        key: "channel.delete",
        label: "Удаление каналов",
        description: "Удалять каналы сервера.",
      },
    ],
  },
  {
    title: "Сообщения",
    items: [
      {
        key: "message.send",
        label: "Отправка сообщений",
        description: "Писать в текстовые каналы.",
      },
      {
        key: "message.manage",
        label: "Управление сообщениями",
        description: "Удалять и редактировать сообщения.",
      },
      {
        key: "mention.everyone",
        label: "Упоминать @everyone и @here",
        description: "Пинговать всех участников и здесь.",
      },
      {
        key: "mention.roles",
        label: "Упоминать роли",
        description: "Пинговать роли, даже если они не отмечены как упоминаемые.",
      },
    ],
  },
  {
    title: "Публикации",
    items: [
      {
        key: "post.publish",
        label: "Публикация постов",
        description: "Создавать посты в каналах обсуждений.",
      },
      {
        key: "post.comment",
        label: "Комментарии",
        description: "Оставлять комментарии под постами.",
      },
    ],
  },
  {
    title: "Голос",
    items: [
      {
        key: "voice.connect",
        label: "Подключение",
        description: "Входить в голосовые каналы.",
      },
      {
        key: "voice.speak",
        label: "Говорить",
        description: "Передавать аудио в голосовых каналах.",
      },
      {
        key: "voice.video",
        label: "Видео",
        description: "Включать камеру в голосовых каналах.",
      },
      {
        key: "voice.stream",
        label: "Трансляция",
        description: "Демонстрировать экран в голосовых каналах.",
      },
      {
        key: "voice.move",
        label: "Перемещать участников",
        description: "Переносить участников между голосовыми каналами.",
      },
    ],
  },
  {
    title: "Роли",
    items: [
      {
        key: "role.manage",
        label: "Управление ролями",
        description: "Создание и редактирование ролей.",
      },
    ],
  },
  {
    title: "Стикеры",
    items: [
      {
        key: "sticker.manage",
        label: "Управление стикерами",
        description: "Загружать и удалять стикеры сервера.",
      },
    ],
  },
  {
    title: "Модерация",
    items: [
      {
        key: "member.kick",
        label: "Кикать участников",
        description: "Временное удаление с сервера.",
      },
      {
        key: "member.ban",
        label: "Банить участников",
        description: "Блокировка доступа.",
      },
      {
        key: "member.mute",
        label: "Мутить участников",
        description: "Ограничение голосового общения.",
      },
      {
        key: "member.deafen",
        label: "Отключать звук участникам",
        description: "Запрет слушать голосовые каналы.",
      },
    ],
  },
];

/**
 * Counts entries and not distinct keys, so a key listed in two groups would count twice. With the
 * groups above it is 2 + 4 + 4 + 2 + 5 + 1 + 1 + 4 = 23, and it follows by itself when an item is
 * added.
 */
export const PERMISSION_COUNT = PERMISSION_GROUPS.flatMap(({ items }) => items).length;

/**
 * One permission as a channel or category shows it: the same kind of key as for a role, with a
 * label short enough to need its group's title, such as "Отправка" under "Основные".
 */
export interface AccessPermission {
  readonly key: PermissionKey;
  readonly label: string;
}

/** What a channel or a category can decide for itself, in the order in which it is shown and stored. */
export const ACCESS_PERMISSION_GROUPS: readonly {
  readonly title: string;
  /**
   * Moving an entry changes more than the look, since the flat list below takes its order from
   * here.
   */
  readonly items: readonly AccessPermission[];
}[] = [
  {
    title: "Основные",
    items: [
      { key: "channel.view", label: "Просмотр" },
      { key: "message.send", label: "Отправка" },
      { key: "message.manage", label: "Управление" },
    ],
  },
  {
    title: "Упоминания",
    items: [
      { key: "mention.everyone", label: "@everyone/@here" },
      { key: "mention.roles", label: "@roles" },
    ],
  },
  {
    title: "Публикации",
    items: [
      { key: "post.publish", label: "Публикации" },
      { key: "post.comment", label: "Комментарии" },
    ],
  },
  {
    title: "Голос",
    items: [
      { key: "voice.connect", label: "Подключение" },
      { key: "voice.speak", label: "Голос" },
    ],
  },
  {
    title: "Медиа",
    items: [
      { key: "voice.video", label: "Видео" },
      { key: "voice.stream", label: "Трансляция" },
    ],
  },
];

/**
 * The groups laid end to end, 11 entries from "channel.view" to "voice.stream". Group order comes
 * first and then the order inside each group, so moving a whole group shifts every entry behind
 * it.
 */
export const ACCESS_PERMISSIONS = ACCESS_PERMISSION_GROUPS.flatMap(({ items }) => items);
