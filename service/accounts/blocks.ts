import type { Id } from "../../src/core/records";
import type { Service } from "../kernel/service";
import { defineTable } from "../kernel/world";

/** One-sided: `byId` wants to hear nothing of `userId`. */
interface Block {
  id: Id;
  byId: Id;
  userId: Id;
}

export const blocks = defineTable<Block>("userBlocks");

/** Whether `byId` has blocked `userId`, who then can't send this one requests, messages or calls. */
export function isBlockedBy(service: Service, byId: Id, userId: Id): boolean {
  return blocks(service).find((b) => b.byId === byId && b.userId === userId) !== undefined;
}
