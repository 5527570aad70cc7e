import { Fragment } from "react";
import { LongText } from "../../ui/text/LongText";
import { splitLinks } from "./bareLinks";
import { MessageLink } from "./MessageLink";

/** What somebody wrote, however long it is, with its links. */
export function WrittenText({ text }: { text: string }) {
  return <LongText text={text}>{withLinks}</LongText>;
}

const withLinks = (text: string) => <LinkedText text={text} />;

/** What somebody wrote, with its lines and links and no other markup. */
function LinkedText({ text }: { text: string }) {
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
