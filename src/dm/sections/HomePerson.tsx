/*
 * Lays out one person as a list item, face and name first and then whatever the caller passes as
 * children, so it belongs inside a list element.
 */
import type { ReactNode } from "react";
import type { UserSummary } from "../../core/records";
import { UserName } from "../../ui/people/UserName";
import { FriendFace } from "../list/FriendFace";

/** A line about a person; names open no profile here. */
export function HomePerson({ user, children }: { user: UserSummary; children?: ReactNode }) {
  return (
    <li className="row">
      <FriendFace friend={user} />
      <span className="row-text">
        <UserName user={user} interactive={false} className="row-title" />
      </span>
      {children}
    </li>
  );
}
