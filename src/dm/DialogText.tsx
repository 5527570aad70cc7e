/*
 * Hands the content of a dialog's message to LinkedText.
 */
import type { Message } from "../core/records";
import { LinkedText } from "../messages/links/LinkedText";

export function DialogText({ message }: { message: Message }) {
  return <LinkedText text={message.content} />;
}
