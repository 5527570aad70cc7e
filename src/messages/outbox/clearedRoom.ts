import { toId } from "../../core/recordFields";
import type { Id } from "../../core/records";

/** The room whose messages have all gone, when an event says so: "dm:7". Channels tell it to all members. */
export function clearedRoom(event: string, payload: unknown): string | null {
  if (event !== "guild.channel.cleared") return /^(\w+:\d+):clear$/.exec(event)?.[1] ?? null;
  return `channel:${toId((payload as { channelId?: Id } | undefined)?.channelId)}`;
}
