/*
 * Draws a message's content as WrittenText, whatever else the message holds.
 */
import type { Message } from "../../../core/records";
import { WrittenText } from "../../../messages/links/WrittenText";

export function DialogText({ message }: { message: Message }) {
  return <WrittenText text={message.content} />;
}
