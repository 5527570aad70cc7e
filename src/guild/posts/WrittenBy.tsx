/*
 * Shows an author's name beside the time of writing. The visible time is short, the full date
 * waits in the tooltip, and the raw createdAt goes to dateTime for machines.
 */
import { formatFullDate, formatShortDateTime } from "../../core/dates";
import { authorOf } from "../../core/recordFields";
import type { Message } from "../../core/records";
import { AuthorName } from "../channel/AuthorName";

/** Who has written a post or a comment, and when. */
export function WrittenBy({ message }: { message: Message }) {
  return (
    <>
      <AuthorName user={authorOf(message)} />
      <time
        className="tabular"
        dateTime={message.createdAt}
        title={formatFullDate(message.createdAt)}
      >
        {formatShortDateTime(message.createdAt)}
      </time>
    </>
  );
}
