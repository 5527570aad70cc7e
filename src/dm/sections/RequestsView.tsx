/*
 * Shows friend requests in two cards, incoming ones with buttons to answer and outgoing ones with
 * a waiting label. All parts read the same store from the page context, which also does the
 * sending, so no component here keeps state of its own. The error of an answer stands above both
 * cards, while an error of reading the lists appears inside each.
 */
import type { ReactNode } from "react";
import { useStore } from "zustand";
import { formatDisplayName } from "../../core/people/userTag";
import type { FriendRequest, UserSummary } from "../../core/records";
import { pressOnce } from "../../ui/pressOnce";
import { ErrorText } from "../../ui/states/ErrorText";
import { ListState } from "../../ui/states/ListState";
import { useDMPage } from "../dmPageContext";
import { HomeCard } from "./HomeCard";
import { HomePerson } from "./HomePerson";

export function RequestsView() {
  const { incoming, outgoing, answerError } = useStore(useDMPage().requests);
  return (
    <>
      <ErrorText>{answerError}</ErrorText>
      <div className="dm-columns">
        <RequestCard
          title="Входящие запросы"
          empty="Новых запросов нет"
          requests={incoming}
          otherOf={({ fromUser }) => fromUser}
          endOf={(request) => <Answers request={request} />}
        />
        <RequestCard
          title="Исходящие запросы"
          empty="Ничего не отправлено"
          requests={outgoing}
          otherOf={({ toUser }) => toUser}
          endOf={() => <span className="caption">Ожидает ответа</span>}
        />
      </div>
    </>
  );
}

interface CardProps {
  title: string;
  empty: string;
  requests: readonly FriendRequest[];
  /**
   * Picks the person on the far side: the sender of an incoming request, the receiver of an
   * outgoing one.
   */
  otherOf: (request: FriendRequest) => UserSummary;
  endOf: (request: FriendRequest) => ReactNode;
}

function RequestCard({ title, empty, requests, otherOf, endOf }: CardProps) {
  // Both lists are read together, so the two cards share these three and a retry in either reloads
  // both.
  const { loading, error, reload } = useStore(useDMPage().requests);
  // An empty list counts as known only once reading has ended well: 0 requests while loading show
  // no number, 0 afterwards show 0, and 2 show 2 even during a reload.
  const isKnown = requests.length > 0 || !(loading || error);
  return (
    <HomeCard title={title} count={isKnown ? requests.length : undefined}>
      <ListState
        loading={loading}
        error={error}
        onRetry={reload}
        isEmpty={requests.length === 0}
        empty={empty}
      >
        <ul className="dm-rows">
          {requests.map((request) => (
            <HomePerson key={request.id} user={otherOf(request)}>
              {endOf(request)}
            </HomePerson>
          ))}
        </ul>
      </ListState>
    </HomeCard>
  );
}

function Answers({ request: { id, fromUser } }: { request: FriendRequest }) {
  const { requests } = useDMPage();
  const name = formatDisplayName(fromUser);
  // Selects a boolean for this request alone, so answering one request doesn't render the buttons
  // of the others again.
  const busy = useStore(requests, ({ answering }) => answering.has(id));
  // Taken without subscribing, since the store never replaces its actions.
  const { accept, reject } = requests.getState();
  return (
    <div className="dm-answers">
      <button
        type="button"
        className="btn btn-small"
        aria-label={`Принять: ${name}`}
        {...pressOnce(() => void accept(id), busy)}
      >
        Принять
      </button>
      <button
        type="button"
        className="btn-ghost btn-small"
        aria-label={`Отклонить: ${name}`}
        {...pressOnce(() => void reject(id), busy)}
      >
        Отклонить
      </button>
    </div>
  );
}
