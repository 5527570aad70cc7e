/*
 * Shows one post, the comments on it and the field for another. The list takes messages, loading
 * and failure from the page's comments store. The field keeps its text as an outbox draft under a
 * key made from the post's id, and hands that text to the comments store for sending. Which
 * comment is being edited is told by the chat's composer, and that comment shows the editor in
 * place of its text.
 */
import { ChevronLeft, Pencil } from "lucide-react";
import { useEffect, useRef } from "react";
import type { KeyboardEvent } from "react";
import { useStore } from "zustand";
import { authorOf, toId, userImageOf } from "../../core/recordFields";
import type { GuildMessage, Message } from "../../core/records";
import { useAuth } from "../../core/session/AuthProvider";
import { useChat } from "../../messages/chatContext";
import { MessageEditor } from "../../messages/rows/MessageEditor";
import { MessageReactions } from "../../messages/rows/MessageReactions";
import { commentsKey } from "../../messages/outbox/destination";
import { useOutbox } from "../../messages/outbox/OutboxProvider";
import { UnseenLetters } from "../../messages/outbox/UnseenLetters";
import { Avatar } from "../../ui/Avatar";
import { composesWord } from "../../ui/composesWord";
import { TextArea } from "../../ui/forms/TextArea";
import { IconButton } from "../../ui/IconButton";
import { LoadingIndicator } from "../../ui/LoadingIndicator";
import { showWhole } from "../../ui/usePopup";
import { ChannelText } from "../channel/ChannelText";
import { useGuildPage } from "../page/guildPageContext";
import { PostText } from "./PostCard";
import { PostPicture } from "./PostPicture";
import { ReactButton } from "./ReactButton";
import { useMayEdit } from "./useMayEdit";
import { WrittenBy } from "./WrittenBy";

interface Props {
  post: GuildMessage;
}

/** One post and what people say to it. */
export function CommentsPane({ post }: Props) {
  const { comments } = useGuildPage();
  return (
    <section className="comments" aria-label="Комментарии">
      <header className="comments-head">
        <button
          type="button"
          className="btn-ghost btn-small"
          onClick={() => comments.getState().close()}
        >
          <ChevronLeft aria-hidden size={18} strokeWidth={1.75} />
          Назад
        </button>
        <div className="grow">
          <h2>Комментарии</h2>
          <p className="caption truncate">{post.title || "Без заголовка"}</p>
        </div>
      </header>
      <div className="guild-center-posts">
        <div className="raised post-card">
          <PostPicture post={post} />
          <div className="post-words">
            <PostText post={post} />
          </div>
        </div>
        <CommentList />
      </div>
      <CommentField post={post} />
    </section>
  );
}

/**
 * Scrolls to the newest comment only when the signed-in user wrote it; comments of others leave
 * the reader where he is.
 */
function CommentList() {
  const { messages, loading, failed } = useStore(useGuildPage().comments);
  const listRef = useRef<HTMLUListElement>(null);
  const last = messages.at(-1);
  const lastAuthorId = toId(last && authorOf(last)?.id);
  const isOwn = useAuth((auth) => toId(auth.user?.id) === lastAuthorId);
  // Infinity until a list has been read: twelve comments that arrive at first are not more than
  // that, so opening a post doesn't scroll to its end, even if the last one is the reader's own.
  const countBefore = useRef(Infinity);
  useEffect(() => {
    // The own comment is followed, the first one too, and again once the list before it has been read.
    const isBeginning = loading || failed;
    // With 12 counted before, an own 13th scrolls. A changed list of the same length, as after an
    // edit, does not.
    if (isOwn && (isBeginning || messages.length > countBefore.current)) {
      // While loading no list is rendered and the ref is null, so nothing happens yet. "nearest"
      // moves no further than needed, and not at all if the comment is already in sight.
      listRef.current?.lastElementChild?.scrollIntoView({ block: "nearest" });
    }
    // An own comment written during the reading sets the count to 0, so the list that comes then,
    // say 13 long, counts as grown and is scrolled to its end. The count is taken after the
    // comparison above, which needs the former one.
    if (!isBeginning) countBefore.current = messages.length;
    else if (isOwn) countBefore.current = 0;
  }, [messages, isOwn, loading, failed]);

  if (loading) return <LoadingIndicator size="sm" />;
  // Comes after the check for loading, so nobody reads that there are no comments before the
  // answer is there. After a failure the comments already known stay in sight, and only an empty
  // list tells of it.
  if (messages.length === 0) {
    return (
      <p className="list-state" role={failed ? "alert" : undefined}>
        {failed ? "Не удалось загрузить комментарии. Пробуем ещё раз..." : "Комментариев пока нет."}
      </p>
    );
  }
  return (
    <ul ref={listRef} className="comment-list">
      {messages.map((comment) => (
        <li key={comment.id}>
          <Comment comment={comment} />
        </li>
      ))}
    </ul>
  );
}

function Comment({ comment }: { comment: Message }) {
  const { composer } = useChat();
  // Selects a boolean and not the id, so that when an edit begins or ends only the comments whose
  // answer changes are drawn again for it.
  const isUnderEdit = useStore(composer, ({ editingMessageId }) => editingMessageId === comment.id);
  const mayEdit = useMayEdit(comment);
  const author = authorOf(comment);
  return (
    <article className="comment" tabIndex={-1}>
      <Avatar image={author && userImageOf(author)} name={author?.username} fallback="U" />
      <div className="grow">
        <header className="post-byline">
          <WrittenBy message={comment} />
          <span className="comment-actions">
            <ReactButton messageId={comment.id} />
            {mayEdit && !isUnderEdit && (
              <IconButton
                icon={Pencil}
                label="Редактировать"
                onClick={() => composer.getState().startEditing(comment)}
              />
            )}
          </span>
        </header>
        {isUnderEdit ? (
          <div ref={showWhole}>
            <MessageEditor />
          </div>
        ) : (
          <p className="message-text">
            <ChannelText message={comment} />
          </p>
        )}
        <MessageReactions message={comment} />
      </div>
    </article>
  );
}

function CommentField({ post }: Props) {
  const { gates, comments } = useGuildPage();
  const canComment = useStore(gates, ({ canCommentPosts }) => canCommentPosts);
  const outbox = useOutbox();
  // The draft belongs to the post: with another post the key changes, and the field shows what was
  // written there.
  const key = commentsKey(post.id);
  const text = useStore(outbox, ({ draftOf }) => draftOf(key).text);
  // Only an explicit false closes the comments; a post without the field counts as open. Where
  // both reasons hold, the post's own setting is the one told. Unseen letters are still shown, but
  // without `onTakeBack`, as there is no field to take them back into.
  if (post.allowComments === false || !canComment) {
    return (
      <div className="comments-closed">
        <UnseenLetters to={key} />
        <p className="muted">
          {post.allowComments === false
            ? "Комментарии отключены."
            : "У вас нет прав на комментарии."}
        </p>
      </div>
    );
  }

  const write = (next: string): void => outbox.getState().write(key, { text: next });
  const send = (): void => comments.getState().send(text);
  function handleKey(event: KeyboardEvent): void {
    // Shift+Enter keeps its usual new line, and an Enter that only confirms a word in an input
    // method must not send half a sentence.
    if (event.key !== "Enter" || event.shiftKey || composesWord(event.nativeEvent)) return;
    // Otherwise the same Enter would also put a line break into the text.
    event.preventDefault();
    send();
  }

  return (
    <div className="comment-field">
      <UnseenLetters
        to={key}
        onTakeBack={(letter) => {
          // The letter leaves the outbox as its words return to the draft, so they don't stand in
          // both. They go before what is being written: "Hi" and "there" become two lines, while a
          // blank draft is left out and adds no empty line.
          outbox.getState().drop(letter);
          write([letter.message.content, text].filter((part) => part.trim()).join("\n"));
        }}
      />
      <TextArea
        rows={2}
        placeholder="Написать комментарий..."
        aria-label="Написать комментарий..."
        value={text}
        onChange={({ target }) => write(target.value)}
        onKeyDown={handleKey}
      />
      <button type="button" className="btn" disabled={!text.trim()} onClick={send}>
        Отправить
      </button>
    </div>
  );
}
