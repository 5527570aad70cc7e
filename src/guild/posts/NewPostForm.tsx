/*
 * Lets a member write a post with a title, a text, one picture and two switches. The draft lies in
 * the outbox under the key of the open place, and changes to it go through the page's `newPost`;
 * the form itself remembers only whether it was touched and whether the emojis are open. The body
 * field computes each insertion from the selection in the textarea, sends the changed text up, and
 * sets the new selection when that text has been rendered.
 */
import { Bold, Italic, Link, Smile } from "lucide-react";
import type { LucideIcon } from "lucide-react";
import { useLayoutEffect, useRef, useState } from "react";
import { useStore } from "zustand";
import { buildApiUrl } from "../../core/api/buildApiUrl";
import { useAuth } from "../../core/session/AuthProvider";
import { useChat } from "../../messages/chatContext";
import { placeKey } from "../../messages/outbox/destination";
import { useOutbox } from "../../messages/outbox/OutboxProvider";
import { UnseenLetters } from "../../messages/outbox/UnseenLetters";
import { EMOJI_CATALOG } from "../../messages/picker/emojiCatalog";
import { EmojiGrid } from "../../messages/picker/EmojiGrid";
import { pickerRecentsOf } from "../../messages/picker/pickerRecents";
import { Form, SubmitButton } from "../../ui/forms/Form";
import { TextArea } from "../../ui/forms/TextArea";
import { IconButton } from "../../ui/IconButton";
import { PictureField } from "../../ui/PictureField";
import { useGuildPage } from "../page/guildPageContext";
import { LinkDialog } from "./LinkDialog";
import { linked, withInsertion, wrapped } from "./markup";
import type { Insertion, Selection } from "./markup";
import { canPublish, postFieldsOf } from "./newPost";

/** Where a post is written. What is half written stays with its channel. */
export function NewPostForm() {
  const { kind, feed } = useChat();
  const placeId = useStore(feed, (state) => state.placeId);
  // The hooks below need a key on each render, so 0 stands in while no place is open.
  const key = placeKey(kind, placeId ?? 0);
  const draft = useStore(useOutbox(), ({ draftOf }) => draftOf(key));
  const { changeDraft, changePost, choosePicture, publish, takeBack } = useGuildPage().newPost;
  const { title, allowComments, allowReactions } = postFieldsOf(draft);
  // A post has one picture, so only the first file and the first upload are looked at. `maxFiles`
  // of 1 keeps to the same rule for letters taken back.
  const [picture] = draft.pendingFiles;
  const [upload] = draft.uploading;
  // Derived from the draft, so a half-written post is unfolded as soon as its channel is opened
  // again.
  const isBegun = title !== "" || draft.text !== "" || picture !== undefined;
  // Set when the title gets the focus and not taken back while the form is mounted: leaving the
  // title empty doesn't fold the form under the writer's hands.
  const [isTouched, setTouched] = useState(false);
  const [hasEmojis, setHasEmojis] = useState(false);
  return (
    <Form
      // On a phone it would leave no room for the posts, and unfolds for whoever writes.
      className={`raised new-post ${isBegun || isTouched ? "" : "is-folded"}`}
      onSubmit={() => {
        // Needs no arguments, since title, text, picture and switches are already in the draft.
        publish();
        setHasEmojis(false);
      }}
    >
      <h2>Новый пост</h2>
      <UnseenLetters to={key} maxFiles={1} onTakeBack={takeBack} />
      <input
        placeholder="Заголовок"
        aria-label="Заголовок"
        value={title}
        onFocus={() => setTouched(true)}
        onChange={({ target }) => changePost({ title: target.value })}
        onKeyDown={(event) => {
          // Nobody publishes by a slip from the first line.
          if (event.key === "Enter") event.preventDefault();
        }}
      />
      <BodyField
        text={draft.text}
        onText={(text) => changeDraft({ text })}
        hasEmojis={hasEmojis}
        onEmojis={setHasEmojis}
      />
      <PictureField
        shape="wide"
        value={buildApiUrl(picture?.key)}
        alt="preview"
        label={picture ? "Изменить изображение" : "Загрузить изображение"}
        emptyText=""
        hint={
          upload ? (
            <button type="button" className="btn-link" onClick={upload.cancel}>
              Отменить загрузку
            </button>
          ) : (
            !picture && "Пост выходит с изображением."
          )
        }
        chooseText={picture ? "Изменить изображение" : "Загрузить изображение"}
        busy={upload !== undefined}
        error={draft.uploadError}
        onFile={(file) => void choosePicture(file)}
        onRemove={() => changeDraft({ pendingFiles: [] })}
      />
      <div className="new-post-foot">
        <label className="field-check">
          <input
            type="checkbox"
            checked={allowComments}
            onChange={({ target }) => changePost({ allowComments: target.checked })}
          />
          Комментарии
        </label>
        <label className="field-check">
          <input
            type="checkbox"
            checked={allowReactions}
            onChange={({ target }) => changePost({ allowReactions: target.checked })}
          />
          Реакции
        </label>
        <SubmitButton disabled={!canPublish(draft)}>Опубликовать</SubmitButton>
      </div>
    </Form>
  );
}

interface BodyProps {
  text: string;
  onText: (text: string) => void;
  /**
   * Kept by the form and not here, because publishing closes the emojis too.
   */
  hasEmojis: boolean;
  onEmojis: (areOpen: boolean) => void;
}

/** The text, and what puts marks, links and emojis where the writer stands in it. */
function BodyField({ text, onText, hasEmojis, onEmojis }: BodyProps) {
  const fieldRef = useRef<HTMLTextAreaElement>(null);
  // The selection to set after an insertion. Typing doesn't touch it, so the effect below doesn't
  // run then and the caret stays where the writer has it.
  const [next, setNext] = useState<Selection | null>(null);
  /** The words that become a link, while its address is asked for. */
  const [linkLabel, setLinkLabel] = useState<string | null>(null);
  const userId = useAuth((auth) => auth.user?.id);

  // Once the changed text stands in the field.
  useLayoutEffect(() => {
    // Null until the first insertion, so that opening the page doesn't pull the focus into the
    // field. A layout effect runs before the browser paints, and the caret isn't seen to jump.
    if (!next) return;
    // The focus may be in the link dialog or on an emoji, and the writer should be able to type on
    // at once.
    fieldRef.current?.focus();
    fieldRef.current?.setSelectionRange(next.start, next.end);
  }, [next]);

  // Read from the field at the moment of the call, as nothing here follows the caret. A textarea
  // keeps its selection when the focus moves to the dialog, so the place is still known when the
  // address comes. Without a field it is the end of the text.
  const selection = (): Selection => ({
    start: fieldRef.current?.selectionStart ?? text.length,
    end: fieldRef.current?.selectionEnd ?? text.length,
  });
  // In "one two" with 4 to 7 selected this gives "two". A mere caret gives "", and then the link
  // dialog asks for the words as well.
  const selected = (): string => text.slice(selection().start, selection().end);
  // Marks, links and emojis all come through here, so each of them closes the emojis and the
  // dialog. Null closes them too, but leaves the text and the caret alone.
  function insert(insertion: Insertion | null): void {
    onEmojis(false);
    setLinkLabel(null);
    if (!insertion) return;
    // The selection has to be read before the text changes, since its positions count in the old
    // one.
    const changed = withInsertion(text, selection(), insertion);
    onText(changed.text);
    // These positions count in the changed text, which the field doesn't hold yet, so the effect
    // applies them after the render.
    setNext(changed.selection);
  }

  return (
    <div className="new-post-body">
      <div className="new-post-tools" role="toolbar" aria-label="Оформление">
        <Tool title="Жирный" icon={Bold} onPress={() => insert(wrapped("**", selected()))} />
        <Tool title="Курсив" icon={Italic} onPress={() => insert(wrapped("*", selected()))} />
        <Tool title="Ссылка" icon={Link} onPress={() => setLinkLabel(selected())} />
        <span className="new-post-divider" />
        <Tool title="Эмодзи" icon={Smile} isOn={hasEmojis} onPress={() => onEmojis(!hasEmojis)} />
      </div>
      {hasEmojis && (
        <div className="new-post-emojis">
          <EmojiGrid
            label="Эмодзи"
            emojis={EMOJI_CATALOG}
            onPick={(emoji) => {
              // This also closes the grid, so one opening gives one emoji. The recent ones are
              // kept by user.
              insert({ text: emoji });
              pickerRecentsOf(userId).getState().pushEmoji(emoji);
            }}
          />
        </div>
      )}
      <TextArea
        ref={fieldRef}
        rows={4}
        placeholder="Текст поста"
        aria-label="Текст поста"
        value={text}
        onChange={({ target }) => onText(target.value)}
      />
      {linkLabel !== null && (
        <LinkDialog
          label={linkLabel}
          onLink={(address, label) => insert(linked(address, label))}
          onClose={() => setLinkLabel(null)}
        />
      )}
    </div>
  );
}

interface ToolProps {
  title: string;
  icon: LucideIcon;
  /**
   * Left out for tools that don't switch anything: `aria-pressed` is then undefined, whereas false
   * would present a switch that is off.
   */
  isOn?: boolean;
  onPress: () => void;
}

/**
 * Cancelling the mouse press keeps the focus from moving to the button, and the click still
 * arrives, so `onPress` finds the selection as the writer left it.
 */
function Tool({ title, icon, isOn, onPress }: ToolProps) {
  return (
    <IconButton
      icon={icon}
      label={title}
      className={isOn ? "is-active" : ""}
      aria-pressed={isOn}
      // The words stay selected.
      onMouseDown={(event) => event.preventDefault()}
      onClick={onPress}
    />
  );
}
