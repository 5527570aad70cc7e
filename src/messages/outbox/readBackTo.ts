import type { Id, Message } from "../../core/records";
import { withOneId } from "../feed/messageOrder";
import type { Destination } from "./destination";

const PAGE_SIZE = 50;

/** The newest messages of a place, old to new, back to a known one or to any that is older. */
export async function readBackTo(
  knownId: Id,
  { page: readPage }: Pick<Destination, "page">,
): Promise<Message[]> {
  const read: Message[] = [];
  let beforeId: Id | undefined;
  for (;;) {
    const page = await readPage({ limit: PAGE_SIZE, beforeId });
    read.push(...page.items.flatMap((message) => withOneId(message) ?? []));
    const isReached = read.some(({ id }) => id <= knownId);
    if (isReached || !page.hasMore || page.nextCursor === null) {
      return read.toSorted((left, right) => left.id - right.id);
    }
    beforeId = page.nextCursor;
  }
}
