import { MessageCircle, Pencil, Pin, PinOff } from "lucide-react";
import type { KeyboardEvent } from "react";
import { useStore } from "zustand";
import type { GuildMessage } from "../../core/records";
import { useChat } from "../../messages/chatContext";
import { MessageReactions } from "../../messages/rows/MessageReactions";
import { Form, SubmitButton } from "../../ui/forms/Form";
import { IconButton } from "../../ui/IconButton";
import { leaveFocusAround } from "../../ui/leaveFocusAround";
import { useLongText } from "../../ui/text/useLongText";
import { showWhole, takeFocus } from "../../ui/usePopup";
import { ChannelText } from "../channel/ChannelText";
import { useGuildPage } from "../page/guildPageContext";
import { formatCommentCount } from "./commentCount";
import { PostPicture } from "./PostPicture";
import { ReactButton } from "./ReactButton";
import { useMayEdit } from "./useMayEdit";
import { WrittenBy } from "./WrittenBy";
import { isComplete } from "./postsStore";

interface Props {
  post: GuildMessage;
}

export function PostCard({ post }: Props) {
  const { posts } = useGuildPage();
  const isUnderEdit = useStore(posts, ({ edited }) => edited?.id === post.id);
  return (
    <article id={`message-${post.id}`} className="raised post-card" tabIndex={-1}>
      <PostPicture post={post} />
      <div className="post-words">
        <header className="post-byline">
          <WrittenBy message={post} />
          {post.pinnedAt && (
            <span className="message-pin">
              <Pin aria-hidden size={12} strokeWidth={1.75} />
              Закреплено
            </span>
          )}
        </header>
        {isUnderEdit ? <PostEditor post={post} /> : <PostText post={post} />}
        <footer className="post-foot">
          {post.allowReactions === false ? (
            <span className="caption grow">Реакции отключены</span>
          ) : (
            <div className="post-reactions">
              <MessageReactions message={post} />
              <ReactButton messageId={post.id} />
            </div>
          )}
          <PostActions post={post} isUnderEdit={isUnderEdit} />
        </footer>
      </div>
    </article>
  );
}

export function PostText({ post }: Props) {
  return (
    <>
      <h2 className="post-title">{post.title || "Без заголовка"}</h2>
      {post.content && (
        <p className="message-text">
          <ChannelText message={post} />
        </p>
      )}
    </>
  );
}

function PostActions({ post, isUnderEdit }: Props & { isUnderEdit: boolean }) {
  const { posts, comments } = useGuildPage();
  const { composer, feed } = useChat();
  const mayEdit = useMayEdit(post);
  const isPinned = Boolean(post.pinnedAt);
  const isClosed = post.allowComments === false;
  return (
    <div className="post-actions">
      {mayEdit && !isUnderEdit && (
        <>
          <IconButton
            icon={Pencil}
            label="Редактировать"
            onClick={() => posts.getState().startEditing(post)}
          />
          <IconButton
            icon={isPinned ? PinOff : Pin}
            label={isPinned ? "Открепить" : "Закрепить"}
            onClick={() => composer.getState().pin(post.id, !isPinned)}
          />
        </>
      )}
      <button
        type="button"
        className={`btn-ghost btn-small ${isClosed ? "is-closed" : ""}`}
        // What was said before can still be read.
        aria-disabled={isClosed || undefined}
        onClick={() => comments.getState().open(feed.getState().placeId!, post.id)}
      >
        <MessageCircle aria-hidden size={18} strokeWidth={1.75} />
        {isClosed ? "Комментарии отключены" : formatCommentCount(post)}
      </button>
    </div>
  );
}

/** The way to it stands below the post, whose beginning may be out of sight. */
function beginHere(field: HTMLElement | null): void {
  takeFocus(field);
  showWhole(field);
}

/** Enter in the title saves, Escape in either field ends it; the text has lines of its own. */
function PostEditor({ post }: Props) {
  const { composer } = useChat();
  const { edited, changeEdited, saveEdited, stopEditing } = useStore(useGuildPage().posts);
  const { value, onText, note } = useLongText(edited?.content ?? "", (content) =>
    changeEdited({ content }),
  );
  if (!edited) return null;
  function handleKey(event: KeyboardEvent): void {
    if (event.key !== "Escape" || event.nativeEvent.isComposing) return;
    // What else is open over the page would close with it.
    event.preventDefault();
    stopEditing();
  }
  return (
    <div ref={leaveFocusAround} className="post-editor">
      <Form onSubmit={saveEdited}>
        <input
          ref={beginHere}
          placeholder="Заголовок"
          aria-label="Заголовок"
          value={edited.title}
          onChange={({ target }) => changeEdited({ title: target.value })}
          onKeyDown={handleKey}
        />
        <textarea
          rows={6}
          placeholder="Текст поста"
          aria-label="Текст поста"
          value={value}
          onChange={({ target }) => onText(target.value)}
          onKeyDown={handleKey}
        />
        {note && <p className="caption">{note}</p>}
        <div className="flex wrap gap-8">
          <SubmitButton className="btn btn-small" disabled={!isComplete(edited)}>
            Сохранить
          </SubmitButton>
          <button type="button" className="btn-ghost btn-small" onClick={stopEditing}>
            Отмена
          </button>
          <button
            type="button"
            className="btn-danger btn-small"
            onClick={() => {
              composer.getState().deleteMessage(post.id);
              stopEditing();
            }}
          >
            Удалить
          </button>
        </div>
      </Form>
    </div>
  );
}
