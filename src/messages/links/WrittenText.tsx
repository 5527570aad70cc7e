import { LongText } from "../../ui/text/LongText";
import { LinkedText } from "./LinkedText";

/** What somebody wrote, however long it is, with its links. */
export function WrittenText({ text }: { text: string }) {
  return <LongText text={text}>{withLinks}</LongText>;
}

const withLinks = (text: string) => <LinkedText text={text} />;
