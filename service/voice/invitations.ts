/*
 * Lets members in a guild voice room ring for others and keeps the open calls in a map by call id.
 * #invite opens a call and starts its timer; an answer, the timer, a block or a change in the room
 * closes it through #end. #end relies on the call still being in the map, so each path takes the
 * id from there, or is the timer that #end itself stops.
 */
import { randomUUID } from "node:crypto";
import { z } from "zod";
import type { Id } from "../../src/core/records";
import { isBlockedBy } from "../accounts/blocks";
import { onBlocked } from "../accounts/friends";
import { guilds } from "../guilds/rows";
import type { Gateway } from "../kernel/gateway";
import { anId } from "../kernel/inputs";
import { refuse } from "../kernel/refusal";
import type { Service } from "../kernel/service";
import type { GuildRooms } from "./guildRooms";
import type { Room } from "./rooms";

const RINGS_MS = 45_000;

interface Invitation {
  channelId: Id;
  fromId: Id;
  toId: Id;
  stopRinging: () => void;
}

/** Members of a guild's voice room ring for others to come in. */
export class Invitations {
  readonly #ringing = new Map<string, Invitation>();

  constructor(
    private readonly service: Service,
    private readonly rooms: GuildRooms,
  ) {
    onBlocked(service, (byId, userId) => {
      // #end deletes the entry at hand, which a Map allows during iteration. Only calls from the
      // blocked person to the one who blocks him end here.
      for (const [callId, { fromId, toId }] of this.#ringing) {
        if (fromId === userId && toId === byId) this.#end(callId, "voice.invite.reject");
      }
    });
    // The rooms hold a single handler, so assigning another one later would cut invitations off
    // from changes in the rooms.
    rooms.onChanged = (room) => this.#follow(room);
  }

  declare(gateway: Gateway): void {
    gateway.on("voice.invite", { channelId: anId, userId: anId }, (connection, body) => {
      const { channelId, userId: toId } = body;
      if (!this.rooms.sessionOf(connection, channelId)) throw refuse.right(this.rooms.absent);
      return { callId: this.#invite(channelId, connection.user.id, toId) };
    });
    const answer = { callId: z.string(), channelId: anId };
    for (const event of ["voice.invite.accept", "voice.invite.reject"] as const) {
      gateway.on(event, answer, ({ user }, { callId }) => {
        // An unknown or finished call gives undefined here, so a late, repeated or foreign answer
        // does nothing.
        if (this.#ringing.get(callId)?.toId === user.id) this.#end(callId, event);
      });
    }
  }

  #invite(channelId: Id, fromId: Id, toId: Id): string {
    const { gateway } = this.service;
    // Asked for the person called: whoever couldn't come in, for want of rights or of a free
    // place, isn't rung at all.
    const channel = this.rooms.requirePlace(channelId, toId);
    if (isBlockedBy(this.service, toId, fromId)) throw refuse.right();
    const callId = randomUUID();
    const { id: guildId, name: guildName } = guilds(this.service).get(channel.guildId)!;
    // The call is stored before the offer goes out, so that an answer finds it.
    this.#ringing.set(callId, {
      channelId,
      fromId,
      toId,
      stopRinging: this.service.after(RINGS_MS, () => this.#end(callId, "voice.invite.timeout")),
    });
    const offer = { callId, channelId, guildId, guildName, channelName: channel.name };
    gateway.toUser(toId, "voice.invite", offer);
    return callId;
  }

  /** Nobody has to answer once who called has left, or who was called has come in by himself. */
  #follow(room: Room): void {
    for (const [callId, { channelId, fromId, toId }] of this.#ringing) {
      if (channelId !== room.id) continue;
      // The person called is looked at first: if he is inside, the call counts as accepted even
      // when the inviter has gone.
      if (room.has(toId)) this.#end(callId, "voice.invite.accept");
      else if (!room.has(fromId)) this.#end(callId, "voice.invite.timeout");
    }
  }

  /** Both sides learn how it ended, the inviter where he speaks, too. */
  #end(callId: string, event: string): void {
    const { channelId, fromId, toId, stopRinging } = this.#ringing.get(callId)!;
    this.#ringing.delete(callId);
    stopRinging();
    this.rooms.rooms.get(channelId)?.sessionOf(fromId)?.connection.socket.emit(event, { callId });
    this.service.gateway.toUsers([fromId, toId], event, { callId });
  }
}
