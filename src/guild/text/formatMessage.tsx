import { Fragment } from "react";
import type { ReactElement, ReactNode } from "react";
import { formatDisplayName } from "../../core/people/userTag";
import { splitLinks } from "../../messages/links/bareLinks";
import { MessageLink } from "../../messages/links/MessageLink";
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
): ReactElement[] | null {
  return text ? arrange(renderLines(text, mentions)) : null;
}

type Pieces = Generator<ReactNode>;

/** Pieces never move within their text, so that their place serves as their key. */
function arrange(pieces: Pieces): ReactElement[] {
  return Array.from(pieces, (piece, index) => <Fragment key={index}>{piece}</Fragment>);
}

function* renderLines(text: string, mentions: MentionLookup | null): Pieces {
  for (const [index, line] of text.split("\n").entries()) {
    if (index > 0) yield <br />;
    for (const piece of splitMarkdownLinks(line)) {
      if (piece.address) yield <MessageLink address={piece.address}>{piece.text}</MessageLink>;
      else yield* renderEmphasis(piece.text, mentions);
    }
  }
}

function* renderEmphasis(text: string, mentions: MentionLookup | null): Pieces {
  for (const piece of splitMatches(text, EMPHASIS_REGEX)) {
    if (typeof piece === "string") {
      yield* renderBareLinks(piece, mentions);
    } else {
      const [, bold, italic = ""] = piece;
      const content = arrange(renderBareLinks(bold ?? italic, mentions));
      yield bold ? <strong>{content}</strong> : <em>{content}</em>;
    }
  }
}

function* renderBareLinks(text: string, mentions: MentionLookup | null): Pieces {
  for (const piece of splitLinks(text)) {
    if (piece.address) yield <MessageLink address={piece.address}>{piece.text}</MessageLink>;
    else yield* renderMentions(piece.text, mentions);
  }
}

function* renderMentions(text: string, mentions: MentionLookup | null): Pieces {
  // The pattern of a large guild is long: most texts never need it.
  if (!mentions || !text.includes("@")) {
    yield text;
    return;
  }
  for (const piece of splitMatches(text, mentions.mentionRegex)) {
    yield typeof piece === "string" ? piece : renderMention(piece[0], mentions);
  }
}

function renderMention(match: string, mentions: MentionLookup): ReactNode {
  if (match.startsWith("<")) {
    const role = mentions.roleById.get(Number(match.slice(3, -1)));
    return <Mention kind="role">@{role?.name ?? "роль"}</Mention>;
  }
  const name = match.slice(1).toLowerCase();
  if (name === "everyone" || name === "here") {
    return <Mention kind="broadcast">{match}</Mention>;
  }
  const role = mentions.roleByName.get(name);
  if (role) {
    return <Mention kind="role">@{role.name}</Mention>;
  }
  const member = mentions.memberByName.get(name);
  return member ? <Mention kind="user">@{formatDisplayName(member.user)}</Mention> : match;
}

function Mention({ kind, children }: { kind: "role" | "user" | "broadcast"; children: ReactNode }) {
  return <span className={`message-mention is-${kind}`}>{children}</span>;
}

/** The text in order: the matches of the pattern, and as plain texts what stands between them. */
function* splitMatches(text: string, pattern: RegExp): Generator<string | RegExpExecArray> {
  let plainFrom = 0;
  for (const match of text.matchAll(pattern)) {
    if (match.index > plainFrom) yield text.slice(plainFrom, match.index);
    yield match;
    plainFrom = match.index + match[0].length;
  }
  if (plainFrom < text.length) yield text.slice(plainFrom);
}
