import { useStore } from "zustand";
import type { GuildMessage } from "../../core/records";
import { extractEmbeddableMedia } from "../links/mediaLinks";
import { MessageLinkPreview } from "../links/MessageLinkPreview";
import { useGuildPage } from "../../guild/page/guildPageContext";
import { renderMessageContentCached } from "../../guild/text/renderedTexts";
import { AuthorName } from "../../guild/channel/AuthorName";
import { EmbeddedMedia } from "./EmbeddedMedia";

const MAX_QUOTE_LENGTH = 120;

/** What was said, and to what: a text that is nothing but a link to a picture shows the picture. */
export function MessageWords({ message }: { message: GuildMessage }) {
  const { content, replyTo } = message;
  const media = extractEmbeddableMedia(content);
  return (
    <>
      {replyTo && (
        <blockquote className="message-quote">
          <AuthorName user={replyTo.author} />
          <span className="truncate">
            {replyTo.content?.slice(0, MAX_QUOTE_LENGTH) || "(без текста)"}
          </span>
        </blockquote>
      )}
      {media ? (
        <EmbeddedMedia media={media} message={message} />
      ) : (
        content?.trim() && (
          <>
            <MessageText message={message} />
            <MessageLinkPreview text={content} />
          </>
        )
      )}
    </>
  );
}

function MessageText({ message }: { message: GuildMessage }) {
  const { maps } = useGuildPage();
  const mentions = useStore(maps);
  return (
    <p className="message-text">
      {renderMessageContentCached(message.id, message.content, mentions)}
    </p>
  );
}
