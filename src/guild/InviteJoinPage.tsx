/*
 * Takes the code from the address, makes a store for that one invitation and draws its state:
 * loading, error, or the guild's name with a button to join. A successful join leads to the
 * guild's page.
 */
import { useEffect, useLayoutEffect, useState } from "react";
import { Link, useNavigate, useParams } from "react-router";
import { useStore } from "zustand";
import { LoadingIndicator } from "../ui/LoadingIndicator";
import { followAppearance } from "../ui/pageFlags";
import { pressOnce } from "../ui/pressOnce";
import { ErrorText } from "../ui/states/ErrorText";
import { createInviteEntry } from "./inviteEntry";
import "./InviteJoinPage.css";

/** Where a link of invitation leads. It stands alone, without the frame. */
export default function InviteJoinPage() {
  const { code = "" } = useParams();
  useLayoutEffect(followAppearance, []);
  // The key is needed because Invitation makes its store only at mounting: with another code it is
  // mounted again and gets a new one.
  return (
    <main className="invite-page">
      <section className="panel invite-page-card">
        <h1 className="page-title">Приглашение на сервер</h1>
        <Invitation key={code} code={code} />
      </section>
    </main>
  );
}

function Invitation({ code }: { code: string }) {
  // The initialiser runs at mounting, so later renders keep the same store and its progress.
  const [entry] = useState(() => createInviteEntry(code));
  const { guildName, loading, joining, error, load, join, start } = useStore(entry);
  // What start returns becomes the effect's cleanup.
  useEffect(() => start(), [start]);
  const navigate = useNavigate();

  async function enter(): Promise<void> {
    // A null id means there is no guild to go to, so the page stays and shows what the store says.
    const guildId = await join();
    if (guildId !== null) await navigate(`/guilds/${guildId}`);
  }

  if (loading) return <LoadingIndicator label="Загрузка приглашения..." />;
  // An error hides the join button as well; the retry loads the invitation again and does not
  // itself join.
  if (error) {
    return (
      <>
        <ErrorText>{error}</ErrorText>
        <div className="flex wrap gap-8">
          <Link className="btn" to="/homepage">
            На главную
          </Link>
          <button type="button" className="btn-ghost" onClick={() => void load()}>
            Повторить
          </button>
        </div>
      </>
    );
  }
  return (
    <>
      <p>
        Вы приглашены на сервер: <b>{guildName}</b>
      </p>
      <button type="button" className="btn btn-wide" {...pressOnce(() => void enter(), joining)}>
        {joining ? "Подключаем..." : "Присоединиться"}
      </button>
    </>
  );
}
