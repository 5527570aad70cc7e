import type { Clock } from "../../core/clock";
import type { Id, Message } from "../../core/records";
import { withOneId } from "../feed/messageOrder";
import type { Destination } from "./destination";

const PAGE_SIZE = 50;
/** A request may hang in a dead connection for minutes. */
const PATIENCE_MS = 30_000;

/** The newest messages of a place, old to new, back to a known one or to any that is older. */
export async function readBackTo(
  knownId: Id,
  { page: readPage }: Pick<Destination, "page">,
  clock: Clock,
): Promise<Message[]> {
  const read: Message[] = [];
  let beforeId: Id | undefined;
  for (;;) {
    const page = await withPatience(readPage({ limit: PAGE_SIZE, beforeId }), clock);
    read.push(...page.items.flatMap((message) => withOneId(message) ?? []));
    const isReached = read.some(({ id }) => id <= knownId);
    if (isReached || !page.hasMore || page.nextCursor === null) {
      return read.toSorted((left, right) => left.id - right.id);
    }
    beforeId = page.nextCursor;
  }
}

function withPatience<T>(request: Promise<T>, clock: Clock): Promise<T> {
  return new Promise((resolve, reject) => {
    const giveUp = (): void => reject(new Error("The service has not answered in time."));
    const cancel = clock.after(PATIENCE_MS, giveUp);
    request.then(resolve, reject).finally(cancel);
  });
}
