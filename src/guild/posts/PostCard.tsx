/*
 * Draws one post of a channel: its picture, byline, words, reactions and buttons. The chat's
 * composer store holds the state of an edit, so its editingMessageId decides whether a card shows
 * PostText or PostEditor, and one post at a time can be under edit. PostActions starts the edit,
 * PostEditor writes each keystroke back into the composer, and saving reads the fields from there
 * instead of from the form. Comments open through a separate store of the guild page, which needs
 * the channel as well as the post.
 */
import { MessageCircle, Pencil, Pin, PinOff } from "lucide-react";
import type { KeyboardEvent } from "react";
import { useStore } from "zustand";
import type { GuildMessage, Id } from "../../core/records";
import { useChat } from "../../messages/chatContext";
import { NOT_DELETED } from "../../messages/composer/messageActions";
import { MessageReactions } from "../../messages/rows/MessageReactions";
import { composesWord } from "../../ui/composesWord";
import { Form, SubmitButton } from "../../ui/forms/Form";
import { TextArea } from "../../ui/forms/TextArea";
import { IconButton } from "../../ui/IconButton";
import { leaveFocusAround } from "../../ui/leaveFocusAround";
import { pressOnce } from "../../ui/pressOnce";
import { ErrorText } from "../../ui/states/ErrorText";
import { useLongText } from "../../ui/text/useLongText";
import { showWhole, takeFocus } from "../../ui/usePopup";
import { ChannelText } from "../channel/ChannelText";
import { useGuildPage } from "../page/guildPageContext";
import { formatCommentCount } from "./commentCount";
import { PostPicture } from "./PostPicture";
import { ReactButton } from "./ReactButton";
import { useMayEdit } from "./useMayEdit";
import { WrittenBy } from "./WrittenBy";

interface Props {
  post: GuildMessage;
}

/**
 * The element id, such as message-10, is what PostsView looks up to scroll to a post, so the two
 * have to change together. The negative tabIndex lets code focus the card without adding a stop
 * for the Tab key.
 */
export function PostCard({ post }: Props) {
  const { composer } = useChat();
  // The selector answers with a boolean, so typing into one post's editor doesn't draw the other
  // cards again through this line; a card follows when its own answer flips.
  const isUnderEdit = useStore(composer, ({ editingMessageId }) => editingMessageId === post.id);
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
        {isUnderEdit ? <PostEditor postId={post.id} /> : <PostText post={post} />}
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

/**
 * An empty title gets the same fallback as a missing one, and empty content leaves out the
 * paragraph altogether.
 */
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

/**
 * Editing and pinning need the right to edit and vanish while the editor is open; the comments
 * button stays for everybody. The stores are read with getState at the press, so this component
 * doesn't subscribe to them.
 */
function PostActions({ post, isUnderEdit }: Props & { isUnderEdit: boolean }) {
  const { comments } = useGuildPage();
  const { composer, feed } = useChat();
  const mayEdit = useMayEdit(post);
  const isPinned = Boolean(post.pinnedAt);
  // Only an explicit false closes the comments; a post without the field counts as open. The
  // button is then marked with aria-disabled instead of disabled, since a disabled button would
  // not answer a press.
  const isClosed = post.allowComments === false;
  return (
    <div className="post-actions">
      {mayEdit && !isUnderEdit && (
        <>
          <IconButton
            icon={Pencil}
            label="Редактировать"
            onClick={() => composer.getState().startEditing(post)}
          />
          <IconButton
            icon={isPinned ? PinOff : Pin}
            label={isPinned ? "Открепить" : "Закрепить"}
            // The post goes to another place, and the next one comes under the finger.
            {...pressOnce(() => composer.getState().pin(post.id, !isPinned))}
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

/** The way to it stands below the post: its beginning may be out of sight, and so may what saves it. */
function beginHere(field: HTMLInputElement | null): void {
  // This function stands outside the component so that its identity stays the same: React calls a
  // ref again whenever it is given a new function, and one made during render would take the focus
  // back to the title at every keystroke. React also calls it with null when the field goes, which
  // is why each step accepts null. The form is shown before the field, so the field has the last
  // word where both don't fit.
  takeFocus(field);
  showWhole(field?.form ?? null);
  showWhole(field);
}

/** Enter in the title saves, Escape in either field ends it; the text has lines of its own. */
function PostEditor({ postId }: { postId: Id }) {
  const { composer } = useChat();
  const title = useStore(composer, ({ editingTitle }) => editingTitle);
  const content = useStore(composer, ({ editingValue }) => editingValue);
  // The composer remembers one failed deletion by its id; comparing it with this post keeps the
  // error out of another post's editor.
  const isUndeleted = useStore(composer, ({ undeletedId }) => undeletedId === postId);
  // The actions are taken without a subscription; the values drawn above have their own.
  const { setEditingTitle, setEditingValue, saveEditing, cancelEditing, deleteMessage } =
    composer.getState();
  // The text field shows the hook's value and reports to onText, while the save button below
  // judges the content held by the composer.
  const { value, onText, note } = useLongText(content, setEditingValue);
  function handleKey(event: KeyboardEvent): void {
    // An Escape pressed while a word is still being composed, as with an input method, belongs to
    // that word and must not throw the edit away.
    if (event.key !== "Escape" || composesWord(event.nativeEvent)) return;
    // What else is open over the page would close with it.
    event.preventDefault();
    cancelEditing();
  }
  return (
    <div ref={leaveFocusAround} className="post-editor">
      <Form onSubmit={saveEditing}>
        <input
          ref={beginHere}
          placeholder="Заголовок"
          aria-label="Заголовок"
          value={title}
          onChange={({ target }) => setEditingTitle(target.value)}
          onKeyDown={handleKey}
        />
        <TextArea
          rows={6}
          placeholder="Текст поста"
          aria-label="Текст поста"
          value={value}
          onChange={({ target }) => onText(target.value)}
          onKeyDown={handleKey}
        />
        {note && <p className="caption">{note}</p>}
        <ErrorText>{isUndeleted ? NOT_DELETED : null}</ErrorText>
        <div className="flex wrap gap-8">
          <SubmitButton className="btn btn-small" disabled={!title.trim() || !content.trim()}>
            Сохранить
          </SubmitButton>
          <button type="button" className="btn-ghost btn-small" onClick={cancelEditing}>
            Отмена
          </button>
          <button
            type="button"
            className="btn-danger btn-small"
            {...pressOnce(() => deleteMessage(postId))}
          >
            Удалить
          </button>
        </div>
      </Form>
    </div>
  );
}
