import { memo, useMemo } from "react";
import type { CSSProperties } from "react";
import { getUserTag, getUserTagColor } from "../../core/people/userTag";
import type { UserSummary } from "../../core/records";
import { readableColor } from "./readableColor";
import "./UserTag.css";

interface Props {
  user: Partial<UserSummary> | null | undefined;
}

/** The guild tag that somebody wears: a badge beside his name, and no word of it. */
export const UserTag = memo(function UserTag({ user }: Props) {
  const tag = getUserTag(user);
  // These stand in long lists, and the colour may come from storage.
  const style = useMemo(() => {
    const color = getUserTagColor(user);
    return color ? ({ "--user-tag-color": readableColor(color) } as CSSProperties) : undefined;
  }, [user]);
  return (
    tag && (
      <span className="user-name-tag" style={style}>
        {tag}
      </span>
    )
  );
});
