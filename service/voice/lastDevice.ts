import { JOINED_ELSEWHERE } from "../../src/core/dialogs/joinedElsewhere";
import type { Id } from "../../src/core/records";
import { refuse } from "../kernel/refusal";
import { inMemory, type Service } from "../kernel/service";

/** The sessions that each user's last chosen device has had, the one it began with and those it came back with. */
const lastSessions = inMemory(() => new Map<Id, Set<string>>());

/**
 * A client that comes back by itself after a cut names the session that it has lost. It stays out when its
 * user has joined on another device since: his voice would move to where he isn't any more.
 */
export function requireLastDevice(service: Service, userId: Id, lostId?: string | null): void {
  const known = lastSessions(service).get(userId);
  if (lostId && known && !known.has(lostId)) throw refuse.conflict(JOINED_ELSEWHERE);
}

export function rememberDevice(
  service: Service,
  session: { id: string; userId: Id },
  lostId?: string | null,
): void {
  const all = lastSessions(service);
  const known = all.get(session.userId);
  // The answer may get lost as well, and then the client names the older session again.
  if (lostId && known) known.add(session.id);
  else all.set(session.userId, new Set([session.id, ...(lostId ? [lostId] : [])]));
}
