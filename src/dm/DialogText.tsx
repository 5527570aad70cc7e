import { Fragment } from "react";
import type { Message } from "../core/records";
import { splitLinks } from "../messages/links/bareLinks";
import { MessageLink } from "../messages/links/MessageLink";

/** The text of a message in a dialog: its lines and links, and no other markup. */
export function DialogText({ message }: { message: Message }) {
  return message.content.split("\n").map((line, number) => (
    <Fragment key={number}>
      {number > 0 && <br />}
      {splitLinks(line).map(({ text, address }, place) =>
        address ? (
          <MessageLink key={place} address={address}>
            {text}
          </MessageLink>
        ) : (
          text
        ),
      )}
    </Fragment>
  ));
}
