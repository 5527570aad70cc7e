import { authorOf } from "../../core/recordFields";
import type { Message } from "../../core/records";
import { formatDateTime, formatFullDate } from "../../messages/messageTimes";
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
        {formatDateTime(message.createdAt)}
      </time>
    </>
  );
}
