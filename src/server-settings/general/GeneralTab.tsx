/*
 * Stacks the cards of the general settings and draws three of them itself: identity, looks and PRO
 * background. These read what they show from useGeneralForm and hand back what is typed or picked
 * through change or a picture method. The form lays such edits over the guild's record, so an
 * untouched field follows the record. A picked background skips the edits and is uploaded at once,
 * while its removal waits for the save.
 */
import { useStore } from "zustand";
import { GUILD_NAME_MAX_LENGTH } from "../../core/api/textLimits";
import { TextArea } from "../../ui/forms/TextArea";
import { TextField } from "../../ui/forms/TextField";
import { PictureField } from "../../ui/PictureField";
import { SettingsCard } from "../../ui/settings/SettingsCard";
import { DeletionCard } from "../leaving/DeletionCard";
import { ProCard } from "../pro/ProCard";
import { RightsNote } from "../RightsNote";
import { useOpenGuild, useRights, useServerSettings } from "../serverSettings";
import { ChannelsCard } from "./ChannelsCard";
import { guildInitials } from "./generalFields";
import { KeptWords } from "./KeptWords";
import { ListingCard } from "./ListingCard";
import { GuildTagCard } from "./GuildTagCard";
import { useGeneralForm } from "./useGeneralForm";
import "./general.css";

/** Name, looks, channels and listing are saved together. */
export function GeneralTab() {
  // Decides only about the note here; the cards drawn below lock their fields by the disabled flag
  // from useGeneralForm.
  const canManageGuild = useRights((rights) => rights.canManageGuild);
  // A guild that is still null counts as one without PRO. The form goes by the same flag: isOpenTo
  // leaves the background out of a save without it.
  const isPro = useOpenGuild(({ guild }) => Boolean(guild?.isPro));
  return (
    <>
      {!canManageGuild && (
        <RightsNote>У вас нет прав для изменения основных настроек сервера.</RightsNote>
      )}
      <IdentityCard />
      <LooksCard />
      <ProCard />
      {isPro && <BackgroundCard />}
      <GuildTagCard />
      <div className="server-general-columns">
        <ChannelsCard />
        <ListingCard />
      </div>
      <DeletionCard />
    </>
  );
}

function IdentityCard() {
  // A stored name that is too long still fits the field, since shownFields cuts it before it is
  // shown.
  const { fields, change, disabled } = useGeneralForm();
  return (
    <SettingsCard title="Основная информация">
      <TextField
        label="Название сервера"
        name="name"
        autoComplete="off"
        maxLength={GUILD_NAME_MAX_LENGTH}
        disabled={disabled}
        value={fields.name}
        onText={(name) => change({ name })}
      />
      <KeptWords field="name" />
      <label className="field">
        Описание
        <TextArea
          name="description"
          rows={3}
          disabled={disabled}
          value={fields.description}
          onChange={({ target }) => change({ description: target.value })}
        />
      </label>
      <KeptWords field="description" />
    </SettingsCard>
  );
}

function LooksCard() {
  // Takes edits beside fields, because fields can't tell a picked picture from a stored one.
  // Taking back is offered for a non-empty edit only: a removed banner is "" in edits, which is
  // falsy, so it gets no such button.
  const { fields, edits, change, takeBack, disabled, pickAvatar, pickBanner } = useGeneralForm();
  const guild = useOpenGuild((page) => page.guild);
  return (
    <SettingsCard title="Внешний вид сервера">
      <PictureField
        shape="round"
        value={fields.image}
        alt="Аватар сервера"
        initials={guildInitials(fields.name, guild)}
        hint="Рекомендуемый размер: 512x512, PNG/JPG. GIF доступен после покупки улучшения в магазине сервера."
        disabled={disabled}
        onFile={(file) => void pickAvatar(file)}
        onTakeBack={edits.image ? () => takeBack("image") : undefined}
      />
      <PictureField
        shape="wide"
        value={fields.banner}
        alt="Шапка сервера"
        hint="Рекомендуемый размер: 1600x400, PNG/JPG. GIF для шапки не поддерживается."
        disabled={disabled}
        onFile={(file) => void pickBanner(file)}
        onRemove={() => change({ banner: "" })}
        onTakeBack={edits.banner ? () => takeBack("banner") : undefined}
      />
    </SettingsCard>
  );
}

function BackgroundCard() {
  const { fields, change, takeBack, disabled, uploadBackground } = useGeneralForm();
  // The upload is a step of its own, apart from the general save. Its file never enters edits, so
  // the button for taking it back hangs on the running step instead.
  const isUploading = useStore(useServerSettings().steps, ({ running }) =>
    running.has("background"),
  );
  return (
    <SettingsCard title="PRO оформление">
      <PictureField
        shape="wide"
        value={fields.background}
        alt="Фон сервера"
        hint="Фон отображается за всеми панелями сервера."
        busy={isUploading}
        disabled={disabled}
        onFile={(file) => void uploadBackground(file)}
        onRemove={() => change({ background: "" })}
        onTakeBack={isUploading ? () => takeBack("background") : undefined}
      />
    </SettingsCard>
  );
}
