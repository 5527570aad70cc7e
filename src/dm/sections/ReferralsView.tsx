/*
 * Shows the user's referral link with ways to pass it on, and below it the people who signed up
 * through it. The data sits in a store handed in by the parent, so it outlives this view, and it
 * is loaded here only when that store holds neither a value nor an error. Sharing turns the code
 * into links and reports the outcome of copying in a note that fades.
 */
import { Copy, Share2 } from "lucide-react";
import { useEffect } from "react";
import { useStore } from "zustand";
import type { StoreApi } from "zustand";
import type { Reading } from "../../core/api/reading";
import type { Referrals } from "../../core/records";
import { copyTextToClipboard } from "../../ui/copyTextToClipboard";
import { ListState } from "../../ui/states/ListState";
import { HomeCard } from "./HomeCard";
import { HomePerson } from "./HomePerson";
import { referralLinks } from "./referralLink";
import { useFadingNote } from "./useFadingNote";

const NOTE_MS = 2000;

interface Props {
  /** Null until it was read, once for as long as the home page is open. */
  reading: StoreApi<Reading<Referrals | null>>;
}

/** The user's invitation to the service, and who has followed it. */
export function ReferralsView({ reading }: Props) {
  // Here load serves the retry button; the first load is started by the effect below.
  const { value, loading, error, load } = useStore(reading);
  useEffect(() => {
    // Read from the store at this moment and not from the render, so the effect depends on the
    // store alone and doesn't run again when a load ends.
    const { value: known, error: failure } = reading.getState();
    // After a failure, opening the view again doesn't ask anew; that is left to the retry button.
    if (!known && !failure) void reading.getState().load();
  }, [reading]);
  // Covers both a value not read yet and one that comes without a list.
  const invited = value?.invited ?? [];
  return (
    <>
      <HomeCard
        title="Пригласить в Velmora"
        note="Поделитесь ссылкой, чтобы друзья могли зарегистрироваться и попасть в ваш список приглашений."
      >
        <ListState
          loading={loading}
          loadingLabel="Загрузка данных..."
          error={error}
          onRetry={() => void load()}
          isEmpty={!value}
          empty=""
        >
          <Sharing code={value?.code} />
        </ListState>
      </HomeCard>
      {value && (
        <HomeCard title="Приглашённые" count={value.count ?? 0}>
          <ListState
            isEmpty={invited.length === 0}
            empty="Пока никто не зарегистрировался по вашей ссылке."
          >
            <ul className="dm-rows">
              {invited.map((user) => (
                <HomePerson key={user.id} user={user} />
              ))}
            </ul>
          </ListState>
        </HomeCard>
      )}
    </>
  );
}

function Sharing({ code }: { code: string | undefined }) {
  // Null without a code: the field is then empty, both buttons are disabled and the two outside
  // links are not rendered.
  const links = referralLinks(code);
  const [note, say] = useFadingNote(NOTE_MS);

  async function copy(): Promise<void> {
    // The result decides the note, so a refused clipboard is told to the user and not passed over.
    const isCopied = await copyTextToClipboard(links?.link);
    say(isCopied ? "Ссылка скопирована" : "Не удалось скопировать ссылку");
  }
  async function share(): Promise<void> {
    try {
      // Awaited inside the try so that both failures land in the catch: a missing share function
      // throws at once, a closed window rejects later.
      await navigator.share(links?.sheet);
    } catch {
      // Many browsers have no such window, and one that was closed may have lacked the right friend.
      await copy();
    }
  }

  return (
    <>
      <div className="dm-line">
        <input readOnly aria-label="Реферальная ссылка" value={links?.link ?? ""} />
        <button type="button" className="btn" disabled={!links} onClick={() => void copy()}>
          <Copy aria-hidden size={18} strokeWidth={1.75} />
          Копировать
        </button>
      </div>
      <output className="caption">{note}</output>
      <div className="flex wrap gap-8">
        <button type="button" className="btn-ghost" disabled={!links} onClick={() => void share()}>
          <Share2 aria-hidden size={18} strokeWidth={1.75} />
          Поделиться
        </button>
        {links && (
          <>
            <a className="btn-ghost" href={links.telegram} target="_blank" rel="noreferrer">
              Telegram
            </a>
            <a className="btn-ghost" href={links.whatsApp} target="_blank" rel="noreferrer">
              WhatsApp
            </a>
          </>
        )}
      </div>
    </>
  );
}
