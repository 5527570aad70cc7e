import type { ReactNode } from "react";
import { userImageOf } from "../../core/recordFields";
import type { UserSummary } from "../../core/records";
import { Avatar } from "../Avatar";
import { OnlineDot } from "./OnlineDot";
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
        {showsStatus && <OnlineDot userId={user.id} status={user.status} />}
      </Avatar>
      <span className="row-text">
        <UserName user={user} className="row-title" />
      </span>
      {children}
    </>
  );
}
