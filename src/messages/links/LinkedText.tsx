import { Fragment } from "react";
import { splitLinks } from "./bareLinks";
import { MessageLink } from "./MessageLink";

/** What somebody wrote, with its lines and links and no other markup. */
export function LinkedText({ text }: { text: string }) {
  return text.split("\n").map((line, number) => (
    <Fragment key={number}>
      {number > 0 && <br />}
      {splitLinks(line).map(({ text: part, address }, place) =>
        address ? (
          <MessageLink key={place} address={address}>
            {part}
          </MessageLink>
        ) : (
          part
        ),
      )}
    </Fragment>
  ));
}
