/*
 * Renders the nodes, guild rooms and calls as they stand at the time of the request. Each control
 * is a small form whose hidden fields, with the name and value of the pressed button, make up what
 * the post handler reads, so field names here and there must agree. The html tag escapes inserted
 * text but keeps nested templates as markup.
 */
import { html } from "hono/html";
import type { Id } from "../../src/core/records";
import { summaryById } from "../accounts/users";
import { channels, guilds } from "../guilds/rows";
import type { Service } from "../kernel/service";
import type { VoiceNode } from "./nodes";
import type { Room } from "./rooms";
import type { Voice } from "./voice";

export function controlsPage(service: Service, { nodes, guildRooms, calls }: Voice) {
  // A guild room has the id of its channel. Both the channel and its guild must still exist, or
  // the whole page fails.
  const guildTitle = (room: Room): string => {
    const channel = channels(service).get(room.id)!;
    return `${guilds(service).get(channel.guildId)!.name} / ${channel.name}`;
  };
  return html`<!doctype html>
    <html lang="ru">
      <meta charset="utf-8" />
      <meta name="viewport" content="width=device-width" />
      <title>Голосовые узлы</title>
      <h1>Голосовые узлы</h1>
      ${nodes.all.map(nodeForm)}
      ${[...guildRooms.rooms.values()].map(
        (room) => html`
          <h2>${guildTitle(room)}</h2>
          ${migrationForm(guildRooms.prefix, room, nodes.all)}
          ${room.userIds.map((userId) => moveForm(service, room, userId))}
        `,
      )}
      ${[...calls.rooms.values()].map(
        (room) => html`
          <h2>Звонок в диалоге ${room.id}</h2>
          ${migrationForm(calls.prefix, room, nodes.all)}
          ${room.userIds.map((userId) => html`<p>${nameOf(service, userId)}</p>`)}
        `,
      )}
    </html>`;
}

function nodeForm({ id, running }: VoiceNode) {
  // Without an action address the form posts to the page's own.
  return html`<form method="post">
    <input type="hidden" name="node" value="${id}" />
    ${id}
    <button name="action" value="${running ? "stop" : "start"}">
      ${running ? "Остановить" : "Запустить"}
    </button>
  </form>`;
}

function migrationForm(kind: string, room: Room, nodes: VoiceNode[]) {
  // With a room on node a, b running and c stopped, only b is offered.
  const others = nodes.filter((node) => node !== room.node && node.running);
  return html`<form method="post">
    <input type="hidden" name="action" value="migrate" />
    <input type="hidden" name="kind" value="${kind}" />
    <input type="hidden" name="room" value="${room.id}" />
    Узел ${room.node.id}
    ${others.map(({ id }) => html`<button name="node" value="${id}">Перенести на ${id}</button>`)}
  </form>`;
}

function moveForm(service: Service, room: Room, userId: Id) {
  const { guildId } = channels(service).get(room.id)!;
  // Channels nobody is in are offered too. Pressing channel 9 for user 5 in room 7 posts user=5,
  // room=7 and to=9, which the move action hands to moveMember in that order.
  const others = channels(service).filter(
    (one) => one.type === "voice" && one.guildId === guildId && one.id !== room.id,
  );
  return html`<form method="post">
    <input type="hidden" name="action" value="move" />
    <input type="hidden" name="room" value="${room.id}" />
    <input type="hidden" name="user" value="${userId}" />
    ${nameOf(service, userId)}
    ${others.map(({ id, name }) => html`<button name="to" value="${id}">В «${name}»</button>`)}
  </form>`;
}

function nameOf(service: Service, userId: Id): string {
  return summaryById(service, userId).username;
}
