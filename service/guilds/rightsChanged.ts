import type { Id } from "../../src/core/records";
import type { Service } from "../kernel/service";
import { clearRooms, syncGuild } from "./announce";
import { refreshVoiceRights } from "./voiceRooms";

/** To be told whenever what decides rights has changed, for all members or for one. */
export function rightsChanged(service: Service, guildId: Id, reason: string, userId?: Id): void {
  clearRooms(service, guildId);
  refreshVoiceRights(service, guildId, userId);
  syncGuild(service, guildId, reason, userId);
}
