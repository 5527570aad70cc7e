/*
 * Lets the user switch the server tag on or off and choose which one it is, with a preview of the
 * name. Both settings go through useAccountChoice, which gives the value, its busy state, its
 * error and a way to choose. The list of tags comes from a store of its own, with its own loading
 * and error. Switching the tag off changes the preview but leaves the chosen tag as it is.
 */
import { useEffect } from "react";
import { useStore } from "zustand";
import { normalizeTag } from "../../core/session/preferredTag";
import { SettingsCard } from "../../ui/settings/SettingsCard";
import { ErrorText } from "../../ui/states/ErrorText";
import { ListState } from "../../ui/states/ListState";
import { SwitchRow } from "../../ui/Switch";
import { useAccountChoice } from "../accountChoice";
import { useAccountSettings } from "../accountSettings";
import { useNamePreview } from "./useNamePreview";
import { withChosenTag } from "./serverTags";

/** Which server's tag stands in front of the user's name, if any. */
export function TagCard() {
  const settings = useAccountSettings();
  // An account that has no answer yet counts as showing the tag.
  const shown = useAccountChoice(settings.showsTag, ({ showProTag }) => showProTag ?? true);
  // Normalised because the options are compared with it letter for letter to find the active one.
  const tag = useAccountChoice(settings.tag, ({ preferredTag }) => normalizeTag(preferredTag));
  return (
    <SettingsCard title="Тег PRO сервера">
      <SwitchRow
        label="Показывать тег сервера"
        note="Отображает префикс [ТЭГ] перед вашим никнеймом во всех разделах."
        isOn={shown.value}
        busy={shown.busy}
        onSwitch={(isOn) => void shown.choose(isOn)}
      />
      <NamePreview tag={shown.value ? tag.value : ""} />
      <TagOptions {...tag} />
      <ErrorText>{shown.error}</ErrorText>
      <ErrorText>{tag.error}</ErrorText>
    </SettingsCard>
  );
}

/**
 * An empty tag stands for none, whether it is switched off or not chosen, and gives "Без тега".
 */
function NamePreview({ tag }: { tag: string }) {
  const name = useNamePreview();
  return (
    <div className="raised account-tag-preview">
      <p className="caption">Превью ника в чатах</p>
      <p className="account-tag-name">
        <span className={`account-tag ${tag ? "" : "is-none"}`}>
          {tag ? `[${tag}]` : "Без тега"}
        </span>
        <b className="truncate">{name}</b>
      </p>
    </div>
  );
}

interface OptionsProps {
  value: string;
  busy: boolean;
  choose: (tag: string) => Promise<void>;
}

function TagOptions({ value: chosen, busy, choose }: OptionsProps) {
  const { tags } = useAccountSettings();
  // loadOnce serves the opening of the page, load the retry button, which has to ask again.
  const { value, loading, error, load, loadOnce } = useStore(tags);
  // The chosen tag is added if no listed server has it, so the active option can always be seen.
  // The list then isn't empty either, and the text about missing servers stays away.
  const options = withChosenTag(value, chosen);
  // Once for each opening of the page: the guilds seldom change.
  useEffect(() => void loadOnce(), [loadOnce]);

  // Builds one button, also for no tag, whose key is the empty string. A busy button is only
  // marked with aria-disabled and so keeps the focus; the click handler itself must therefore stop
  // presses while busy, as well as presses on the chosen tag.
  const option = (tag: string, words: string, title?: string) => (
    <button
      key={tag}
      type="button"
      className={`account-tag-option ${tag === chosen ? "is-active" : ""}`}
      aria-pressed={tag === chosen}
      aria-disabled={busy || undefined}
      title={title}
      onClick={() => busy || tag === chosen || void choose(tag)}
    >
      {tag && <span className="account-tag">[{tag}]</span>}
      <span className="truncate">{words}</span>
    </button>
  );
  return (
    <>
      <div className="account-tag-options">
        {option("", "Без тега")}
        {options.map(({ tag, name }) => option(tag, name, name))}
      </div>
      <ListState
        loading={loading}
        error={error}
        onRetry={() => void load()}
        isEmpty={options.length === 0}
        empty="Нет доступных PRO-серверов с тегом."
      >
        {null}
      </ListState>
    </>
  );
}
