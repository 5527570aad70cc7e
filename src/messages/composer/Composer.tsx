/*
 * Lays out the whole writing area of a chat inside a React Profiler: notes and previews above, the
 * row of controls in the middle, the hint of the rights below. The pieces take no data from one
 * another; they read the stores that useChat gives and call actions of the composer's state. The
 * small components at the end each subscribe to just the slice they show, so a keystroke needn't
 * render the whole area.
 */
import { Fragment, Profiler, useState } from "react";
import type { ReactNode } from "react";
import { useStore } from "zustand";
import { createCommitProfiler } from "../../core/diagnostics/commitProfiler";
import type { Id } from "../../core/records";
import { useSlice } from "../../core/useSlice";
import { ErrorText } from "../../ui/states/ErrorText";
import { ComposerStickerSuggestions } from "../picker/ComposerStickerSuggestions";
import { placeKey } from "../outbox/destination";
import { UnseenLetters } from "../outbox/UnseenLetters";
import { suggestStickers } from "../picker/stickerLists";
import { useChat } from "../chatContext";
import { MessageEditor } from "../rows/MessageEditor";
import { AttachButton } from "./AttachButton";
import { ComposerFiles } from "./ComposerFiles";
import { ComposerReply } from "./ComposerReply";
import { EmojiButton } from "./EmojiButton";
import { keepPhoneKeyboard } from "./keepPhoneKeyboard";
import { NOT_DELETED } from "./messageActions";
import { MessageField } from "./MessageField";
import { SendButton } from "./SendButton";
import { VoiceButton, VoiceRecording } from "./VoiceRecording";
import "./Composer.css";

interface Props {
  /** In place of the plain one, with a menu of its own. */
  field?: ReactNode;
  /** Brings a message of the list into view. */
  onShow?: (messageId: Id) => void;
}

/** Where the next message of the open place is made. */
export function Composer({ field = <MessageField />, onShow }: Props) {
  const { kind, feed } = useChat();
  const { profilerId } = kind.looks;
  const placeId = useStore(feed, (open) => open.placeId);
  // Made in the state initializer, so one callback with its samples lasts as long as the component
  // is mounted. Created in the body it would start anew at each render.
  const [onRender] = useState(() =>
    createCommitProfiler(profilerId, { sampleSize: 24, minDurationMs: 0.2 }),
  );
  return (
    <Profiler id={profilerId} onRender={onRender}>
      <div className="composer">
        <StickerSuggestions />
        <SentLetters onShow={onShow} />
        <DistantEditor />
        <ComposerReply />
        <ComposerFiles />
        <ComposerErrors />
        {/* Not a control itself: it only looks after those inside. */}
        {/* oxlint-disable-next-line jsx-a11y/no-static-element-interactions */}
        <div className="composer-row" onMouseDown={keepPhoneKeyboard}>
          <AttachButton />
          <VoiceRecording />
          {/* Whoever loses the place while he types doesn't type on into the next one, for other readers. */}
          <Fragment key={placeId}>{field}</Fragment>
          <EmojiButton />
          <VoiceButton />
          <SendButton />
        </div>
        <ComposerHint />
      </div>
    </Profiler>
  );
}

/**
 * Shows what the outbox holds for the open place, looked up by a key made of the kind and the
 * place. With no place open there is no such key, and nothing is rendered. Corrections lead to the
 * list through onShow, while taking back and sending again go to the composer.
 */
function SentLetters({ onShow }: Pick<Props, "onShow">) {
  const { kind, feed, composer } = useChat();
  const placeId = useStore(feed, (open) => open.placeId);
  return (
    placeId !== null && (
      <UnseenLetters
        to={placeKey(kind, placeId)}
        maxFiles={kind.files.max}
        onTakeBack={composer.getState().takeBack}
        onSendAgain={composer.getState().sendAgain}
        onCorrect={onShow}
      />
    )
  );
}

/** A message under edit that the list doesn't reach when its user comes back is written here. */
function DistantEditor() {
  const { feed, composer } = useChat();
  const messageId = useStore(composer, ({ editingMessageId }) => editingMessageId);
  // A list that is still loading counts as having the message, so this editor doesn't appear for a
  // moment and vanish when the messages arrive. With message 3 under edit and a loaded list of 7
  // and 8, it is shown.
  const isInList = useStore(
    feed,
    ({ loading, messages }) => loading || messages.some(({ id }) => id === messageId),
  );
  return messageId !== null && !isInList && <MessageEditor hasReturned />;
}

function StickerSuggestions() {
  const { composer, stickers } = useChat();
  const sendable = useStore(stickers, (state) => state.stickers);
  // Depends on two stores: the text as it is typed, and the stickers that can be sent here. A
  // change in either gives new suggestions.
  const suggestions = useSlice(composer, ({ text }) => suggestStickers(text, sendable));
  return (
    <ComposerStickerSuggestions
      stickerSuggestions={suggestions}
      onSelectSticker={composer.getState().selectSuggestedSticker}
    />
  );
}

function ComposerErrors() {
  const { feed, composer } = useChat();
  const uploadError = useStore(composer, (state) => state.uploadError);
  const recordingError = useStore(composer, (state) => state.recordingError);
  const undeletedId = useStore(composer, (state) => state.undeletedId);
  // The note of a failed deletion needs its message to be still in the list. If 3 couldn't be
  // deleted but disappears from the feed later, the note goes with it; while undeletedId is null
  // no message matches.
  const isLeft = useStore(feed, ({ messages }) => messages.some(({ id }) => id === undeletedId));
  return (
    <>
      <ErrorText className="composer-note">{uploadError}</ErrorText>
      <ErrorText className="composer-note">{recordingError}</ErrorText>
      <ErrorText className="composer-note">{isLeft ? NOT_DELETED : null}</ErrorText>
    </>
  );
}

function ComposerHint() {
  const { kind } = useChat();
  const hint = useStore(kind.rights, (rights) => rights.hint);
  return hint && <p className="composer-note caption">{hint}</p>;
}
