import { Children } from "react";
import type { ReactNode } from "react";
import { toId } from "../../core/recordFields";
import { MessageLink } from "../messages/MessageLink";
import { splitLinks } from "../messages/bareLinks";
import type { LinkPiece } from "../messages/bareLinks";
import { splitMarkdownLinks } from "./markdownLinks";
import type { MentionLookup } from "./mentions";
import "./formatMessage.css";

/** Bold between double asterisks, else italic between single ones. */
const EMPHASIS_REGEX = /\*\*([^*]+)\*\*|\*([^*]+)\*/g;

/**
 * What a guild's message, post or comment looks like: lines, links with and without a label, bold,
 * italic and mentions. Each step cuts its stretch once, and everything is drawn as text.
 */
export function renderMessageContent(
  text: string | null | undefined,
  mentions: MentionLookup | null,
): ReactNode {
  if (!text) {
    return null;
  }
  const lines = text
    .split("\n")
    .map((line, index) => [
      index > 0 && <br />,
      renderLinks(splitMarkdownLinks(line), (plain) => renderEmphasis(plain, mentions)),
    ]);
  return Children.toArray(lines);
}

function renderLinks(pieces: LinkPiece[], renderPlain: (text: string) => ReactNode): ReactNode[] {
  return pieces.map(({ text, address }, index) =>
    address ? (
      <MessageLink key={index} address={address}>
        {text}
      </MessageLink>
    ) : (
      renderPlain(text)
    ),
  );
}

function renderEmphasis(text: string, mentions: MentionLookup | null): ReactNode[] {
  const renderPlain = (plain: string): ReactNode =>
    Children.toArray(renderLinks(splitLinks(plain), (part) => renderMentions(part, mentions)));
  return replaceMatches(text, EMPHASIS_REGEX, renderPlain, ([, bold, italic]) =>
    bold ? <strong>{renderPlain(bold)}</strong> : <em>{renderPlain(italic ?? "")}</em>,
  );
}

export function renderMentions(text: string, mentions: MentionLookup | null): ReactNode {
  // The pattern of a large guild is long: most texts never need it.
  if (!mentions || !text.includes("@")) {
    return text;
  }
  return replaceMatches(
    text,
    mentions.mentionRegex,
    (plain) => plain,
    ([match]) => {
      const mention = resolveMention(match, mentions);
      return mention ? (
        <span className={`message-mention is-${mention.kind}`}>{mention.label}</span>
      ) : (
        match
      );
    },
  );
}

interface Mention {
  kind: "role" | "user" | "broadcast";
  label: string;
}

function resolveMention(match: string, mentions: MentionLookup): Mention | null {
  if (match.startsWith("<")) {
    const role = mentions.roleById.get(toId(match.slice(3, -1)) ?? 0);
    return { kind: "role", label: `@${role?.name ?? "роль"}` };
  }
  const name = match.slice(1).toLowerCase();
  if (name === "everyone" || name === "here") {
    return { kind: "broadcast", label: match };
  }
  const role = mentions.roleByName.get(name);
  if (role) {
    return { kind: "role", label: `@${role.name}` };
  }
  const member = mentions.memberByName.get(name);
  return member ? { kind: "user", label: `@${member.user.username}` } : null;
}

/** The text in order, each match of the pattern drawn in one way and what stands between in another. */
function replaceMatches(
  text: string,
  pattern: RegExp,
  renderPlain: (text: string) => ReactNode,
  renderMatch: (match: RegExpExecArray) => ReactNode,
): ReactNode[] {
  const pieces: ReactNode[] = [];
  let plainFrom = 0;
  for (const match of text.matchAll(pattern)) {
    if (match.index > plainFrom) pieces.push(renderPlain(text.slice(plainFrom, match.index)));
    pieces.push(renderMatch(match));
    plainFrom = match.index + match[0].length;
  }
  if (plainFrom < text.length) pieces.push(renderPlain(text.slice(plainFrom)));
  return pieces;
}
