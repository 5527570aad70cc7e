/*
 * The whole page of sticker packs: it loads the list, splits it into own and added packs and lays
 * out the cards that change them. All parts work on the one collection passed in, so a job started
 * in one card disables buttons in the others. Deletion waits for a question in the work store,
 * while the preview follows the "pack" parameter of the address.
 */
import { RefreshCw } from "lucide-react";
import { useEffect } from "react";
import { useSearchParams } from "react-router";
import { useStore } from "zustand";
import { StickerPackPreviewModal } from "../../messages/picker/StickerPackPreviewModal";
import { ConfirmDialog } from "../../ui/ConfirmDialog";
import { ErrorText } from "../../ui/states/ErrorText";
import { ListState } from "../../ui/states/ListState";
import { HomeCard } from "../sections/HomeCard";
import { AddedPack } from "./AddedPack";
import { NewPackCard } from "./NewPackCard";
import { NewStickerCard } from "./NewStickerCard";
import { OwnPack } from "./OwnPack";
import { addedPacks, ownPacks } from "./stickerCollection";
import type { StickerCollection } from "./stickerCollection";
import "./stickers.css";

/** The packs that the user has made or added. */
export function StickersView({ collection }: { collection: StickerCollection }) {
  const { value, loading, error, load } = useStore(collection.packs);
  const work = useStore(collection.work);
  // Reads the list whenever the page is opened. The void matters: React would take a returned
  // promise for a cleanup function.
  useEffect(() => void load(), [load]);
  const own = ownPacks(value);
  const added = addedPacks(value);
  // While a question is open its error belongs in the dialog, so the page hides it. The list
  // counts as empty only during a load or after a failure; once an empty list has been read, both
  // cards appear with their own captions.
  return (
    <>
      <div className="dm-stickers-intro">
        <p className="caption">
          Создавайте свои паки, привязывайте стикеры к emoji и делитесь ссылкой на пакет.
          Добавленные паки сразу становятся доступны в emoji/sticker picker и в подсказках по emoji.
        </p>
        <button
          type="button"
          className="btn-ghost btn-small"
          disabled={loading || work.busy}
          onClick={() => void load()}
        >
          <RefreshCw aria-hidden size={16} strokeWidth={1.75} />
          Обновить
        </button>
      </div>
      <ErrorText>{work.question ? null : work.error}</ErrorText>
      <output className="dm-done">{work.done}</output>
      <div className="dm-columns">
        <NewPackCard collection={collection} />
        <NewStickerCard collection={collection} />
      </div>
      <ListState
        loading={loading}
        loadingLabel="Загрузка стикер-паков..."
        error={error}
        onRetry={() => void load()}
        isEmpty={value.length === 0 && (loading || error !== null)}
        empty=""
      >
        <HomeCard title="Мои стикер-паки" count={own.length}>
          {own.length === 0 && <p className="caption">У вас пока нет собственных стикер-паков.</p>}
          {own.map((pack) => (
            <OwnPack key={pack.id} pack={pack} collection={collection} />
          ))}
        </HomeCard>
        <HomeCard title="Добавленные паки" count={added.length}>
          {added.length === 0 && <p className="caption">У вас пока нет добавленных чужих паков.</p>}
          {added.map((pack) => (
            <AddedPack key={pack.id} pack={pack} collection={collection} />
          ))}
        </HomeCard>
      </ListState>
      <Deletion collection={collection} />
      <SharedPack collection={collection} />
    </>
  );
}

/**
 * The question in the store is what opens the dialog. A finished deletion clears it, a refused one
 * leaves it open with the error inside. While the deletion runs ask does nothing, so the dialog
 * can't be closed until it ends.
 */
function Deletion({ collection }: { collection: StickerCollection }) {
  const { question, busy, error, ask, confirm } = useStore(collection.work);
  // Whoever has gone back has said no.
  useEffect(() => () => ask(null), [ask]);
  return (
    question && (
      <ConfirmDialog
        {...{ busy, error }}
        title={"pack" in question ? "Удалить стикер-пак" : "Удалить стикер"}
        action="Удалить"
        onConfirm={confirm}
        onClose={() => ask(null)}
      >
        {"pack" in question
          ? `Удалить стикер-пак «${question.pack}» и все стикеры в нём?`
          : "Удалить этот стикер?"}
      </ConfirmDialog>
    )
  );
}

/** The pack that the address names, as a shared link does. */
function SharedPack({ collection: { preview } }: { collection: StickerCollection }) {
  const [query, setQuery] = useSearchParams();
  // A blank parameter counts as none, so "?pack=" opens nothing.
  const shareSlug = query.get("pack")?.trim() || null;
  // The address leads and the preview follows. When the slug changes or goes, the cleanup closes
  // the old pack before another is opened.
  useEffect(() => {
    if (shareSlug) void preview.getState().open(shareSlug);
    return () => preview.getState().close();
  }, [preview, shareSlug]);
  const shown = useStore(preview);

  // Only the address is changed; the effect above then closes the preview. Replacing the entry
  // keeps the back button from opening the same pack again.
  function close(): void {
    query.delete("pack");
    setQuery(query, { replace: true });
  }

  // The store has a method named open, so the boolean has to come after the spread to win over it.
  return (
    <StickerPackPreviewModal
      {...shown}
      open={shown.pack !== null}
      allowUninstall
      onClose={close}
      onInstall={() => void shown.install()}
      onUninstall={() => void shown.uninstall()}
    />
  );
}
