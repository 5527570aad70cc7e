import type { ReactNode } from "react";
import { useEffectiveStatus } from "../../core/presence/OnlineProvider";
import { userImageOf } from "../../core/recordFields";
import type { UserSummary } from "../../core/records";
import { Avatar } from "../Avatar";
import { UserName } from "./UserName";

interface Props {
  user: UserSummary;
  showsStatus?: boolean;
  /** At the row's end: what can be done with the person. */
  children?: ReactNode;
}

/** What an element with the class "row" shows of a person; pressing the name opens the profile. */
export function PersonRow({ user, showsStatus = false, children }: Props) {
  return (
    <>
      <Avatar image={userImageOf(user)} name={user.username} fallback="U">
        {showsStatus && <Status user={user} />}
      </Avatar>
      <span className="row-text">
        <UserName user={user} className="row-title" />
      </span>
      {children}
    </>
  );
}

function Status({ user: { id, status } }: Pick<Props, "user">) {
  return <span className={`status-dot is-${useEffectiveStatus(id, status)}`} />;
}
