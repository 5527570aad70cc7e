import type { Service } from "../kernel/service";
import type { Calls } from "./calls";
import type { GuildRooms } from "./guildRooms";
import type { VoiceNode, VoiceNodes } from "./nodes";

/** All that the voice of one service consists of. */
export interface Voice {
  nodes: VoiceNodes;
  guildRooms: GuildRooms;
  calls: Calls;
}

const voices = new WeakMap<Service, Voice>();

export function setVoice(service: Service, voice: Voice): void {
  voices.set(service, voice);
}

export function voiceOf(service: Service): Voice {
  return voices.get(service)!;
}

/** As a node fails: whoever was on it has to come back by himself. */
export async function stopNode(
  { nodes, guildRooms, calls }: Voice,
  node: VoiceNode,
): Promise<void> {
  await nodes.stop(node);
  for (const rooms of [guildRooms, calls]) rooms.lose((session) => session.node === node);
}
