import { Profiler, useState } from "react";
import type { MouseEvent } from "react";
import { useStore } from "zustand";
import { createCommitProfiler } from "../../core/diagnostics/commitProfiler";
import { useSlice } from "../../core/useSlice";
import { ComposerStickerSuggestions } from "../picker/ComposerStickerSuggestions";
import { suggestStickers } from "../picker/stickerLists";
import { isVoiceRecordingSupported } from "../sound/voiceRecorder";
import { useGuildPage } from "../../guild/page/guildPageContext";
import { AttachButton } from "./AttachButton";
import { ComposerAttachment } from "./ComposerAttachment";
import { ComposerReply } from "./ComposerReply";
import { EmojiButton } from "./EmojiButton";
import { MessageField } from "./MessageField";
import { SendButton } from "./SendButton";
import { useComposerWords } from "../../guild/channel/useComposerWords";
import { VoiceButton, VoiceRecording } from "./VoiceRecording";
import "./Composer.css";

const PROFILER_ID = "chat-input:guild";

/** Where the next message of the open channel is made. */
export function GuildComposer() {
  const { gates } = useGuildPage();
  const canSend = useStore(gates, ({ canSendMessages }) => canSendMessages);
  const canRecord = canSend && isVoiceRecordingSupported();
  const [onRender] = useState(() =>
    createCommitProfiler(PROFILER_ID, { sampleSize: 24, minDurationMs: 0.2 }),
  );
  return (
    <Profiler id={PROFILER_ID} onRender={onRender}>
      <div className="composer">
        <StickerSuggestions />
        <ComposerReply />
        <ComposerAttachment />
        <ComposerErrors />
        {/* Not a control itself: it only looks after those inside. */}
        {/* oxlint-disable-next-line jsx-a11y/no-static-element-interactions */}
        <div className="composer-row" onMouseDown={leaveFocusInField}>
          <AttachButton />
          {canRecord && <VoiceRecording />}
          <MessageField />
          <EmojiButton />
          {canRecord && <VoiceButton />}
          <SendButton />
        </div>
        <ComposerHint />
      </div>
    </Profiler>
  );
}

/** Whoever presses something beside the text writes on, and a phone keeps its keyboard open. */
function leaveFocusInField(event: MouseEvent): void {
  if ((event.target as Element).closest("button")) event.preventDefault();
}

function StickerSuggestions() {
  const { composer, stickers } = useGuildPage();
  const sendable = useStore(stickers, (state) => state.stickers);
  const suggestions = useSlice(composer, ({ text }) => suggestStickers(text, sendable));
  return (
    <ComposerStickerSuggestions
      stickerSuggestions={suggestions}
      onSelectSticker={composer.getState().selectSuggestedSticker}
    />
  );
}

function ComposerErrors() {
  const { composer } = useGuildPage();
  const errors = useSlice(composer, ({ uploadError, recordingError }) => [
    uploadError,
    recordingError,
  ]);
  return errors.map(
    (error, place) =>
      error && (
        <p key={place} className="composer-note error-text" role="alert">
          {error}
        </p>
      ),
  );
}

function ComposerHint() {
  const { hint } = useComposerWords();
  return hint && <p className="composer-note caption">{hint}</p>;
}
