/*
 * Builds the worded part of a message: the quote it answers, then either embedded media or the
 * text with its link preview. A given editor takes the place of quote and text, while media found
 * in the saved content stays visible below it. Media that proves missing gives way to the text, so
 * the link can still be read.
 */
import type { ReactNode } from "react";
import { clampTextLength } from "../../core/api/textLimits";
import { authorOf } from "../../core/recordFields";
import type { Message } from "../../core/records";
import { useMissing } from "../../ui/useMissing";
import { useChat } from "../chatContext";
import { extractEmbeddableMedia } from "../links/mediaLinks";
import { MessageLinkPreview } from "../links/MessageLinkPreview";
import { EmbeddedMedia } from "./EmbeddedMedia";

const MAX_QUOTE_LENGTH = 120;

interface Props {
  message: Message;
  /** In place of the words, while they are written anew. */
  editor: ReactNode;
}

/** What was said, and to what: a text that is nothing but a link to a picture shows the picture. */
export function MessageWords({ message, editor }: Props) {
  const { kind } = useChat();
  const { Author, Text } = kind.looks;
  const { content, replyTo } = message;
  const media = extractEmbeddableMedia(content);
  // Called for plain text too, with an empty address, because a hook may not depend on whether
  // there is media.
  const [isMissing, noteMissing] = useMissing(media?.url ?? "", media?.type);
  return (
    <>
      {editor}
      {!editor && replyTo && (
        <blockquote className="message-quote">
          <Author user={authorOf(replyTo)} />
          <span className="truncate">
            {clampTextLength(replyTo.content, MAX_QUOTE_LENGTH) || "(без текста)"}
          </span>
        </blockquote>
      )}
      {media && !isMissing ? (
        <EmbeddedMedia media={media} message={message} onMissing={noteMissing} />
      ) : (
        !editor &&
        content?.trim() && (
          <>
            <p className="message-text">
              <Text message={message} />
            </p>
            <MessageLinkPreview text={content} />
          </>
        )
      )}
    </>
  );
}
