/*
 * Draws the two parts that a row behind the bell and a toast have in common, the picture and a
 * line of text, from content that is already worded. The caller's class names set them apart.
 */
import type { NoticeContent, NoticeLine } from "../../core/notices/noticeKinds";
import { Avatar } from "../../ui/Avatar";
import { UserName } from "../../ui/people/UserName";

interface PictureProps {
  content: NoticeContent;
  className: string;
}

export function NoticePicture({ content, className }: PictureProps) {
  const { image, name, fallback, alt, isGuild } = content;
  return (
    <Avatar
      image={image}
      name={name}
      fallback={fallback}
      alt={alt}
      className={`${className} ${isGuild ? "is-guild" : ""}`}
    />
  );
}

interface LineProps {
  line: NoticeLine;
  className: string;
}

/**
 * Only undefined leaves the name out; null still reaches UserName. The space is added only after
 * words, so a line with a name alone does not begin with one.
 */
export function NoticeText({ line: { words, user }, className }: LineProps) {
  return (
    <p className={className}>
      {words}
      {user !== undefined && (
        <>
          {words && " "}
          <UserName user={user} />
        </>
      )}
    </p>
  );
}
