/*
 * Lays out the tab for the guild's stickers: the packs, the upload form and the list, with one
 * line at the end for how the last step went. The cards take no data from the tab but reach the
 * same shelf through useServerSettings, so a pack made in one can be chosen in the next. Members
 * without the right still see everything, along with a note.
 */
import { ImagePlus } from "lucide-react";
import { useRef } from "react";
import type { ReactNode } from "react";
import { SettingsCard } from "../../ui/settings/SettingsCard";
import { ListState } from "../../ui/states/ListState";
import { useShownReading } from "../../ui/useShownReading";
import { knownCount } from "../knownCount";
import { RightsNote } from "../RightsNote";
import { useRights, useServerSettings } from "../serverSettings";
import { StepOutcome } from "../StepOutcome";
import { PacksCard } from "./PacksCard";
import { GuildStickerCard } from "./GuildStickerCard";
import { UploadCard } from "./UploadCard";
import "./stickers.css";

/** What members can send in the guild's channels. */
export function GuildStickersTab() {
  // Creating a pack, uploading and deleting all write into these steps, so one outcome line serves
  // the three cards.
  const { steps } = useServerSettings().stickers;
  const canManage = useRights((rights) => rights.canManageStickers);
  // Marks the upload card for the button in the empty list, which scrolls back up to it instead of
  // opening a form of its own.
  const uploadRef = useRef<HTMLDivElement>(null);
  return (
    <>
      {!canManage && <RightsNote>У вас нет прав на управление стикерами.</RightsNote>}
      <PacksCard />
      <div ref={uploadRef}>
        <UploadCard />
      </div>
      <StickerList>
        <button
          type="button"
          className="btn-ghost"
          disabled={!canManage}
          onClick={() => uploadRef.current?.scrollIntoView({ behavior: "smooth", block: "start" })}
        >
          Загрузить первый стикер
        </button>
      </StickerList>
      <StepOutcome steps={steps} />
    </>
  );
}

/** The children lead on from an empty list. */
function StickerList({ children }: { children: ReactNode }) {
  // Reads the same store that upload reloads and remove filters, so the list follows both without
  // being told.
  const reading = useShownReading(useServerSettings().stickers.stickers);
  // The value starts as an empty list, so its length can't tell "not read yet" from "none";
  // loading and error go to ListState beside it, and the count is taken from the whole reading.
  const { value, loading, error, load } = reading;
  return (
    <SettingsCard title="Стикеры сервера" aside={`Всего: ${knownCount(reading)}`}>
      <ListState
        loading={loading}
        loadingLabel="Загрузка стикеров..."
        error={error}
        onRetry={() => void load()}
        isEmpty={value.length === 0}
        empty={
          <div className="server-no-stickers">
            <ImagePlus aria-hidden size={24} strokeWidth={1.75} />
            <b>Стикеры сервера ещё не добавлены</b>
            <p>Загрузите первый стикер, чтобы оживить чат.</p>
            {children}
          </div>
        }
      >
        <ul className="server-stickers" tabIndex={-1}>
          {value.map((sticker) => (
            <GuildStickerCard key={sticker.id} sticker={sticker} />
          ))}
        </ul>
      </ListState>
    </SettingsCard>
  );
}
