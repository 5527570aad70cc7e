import { PasswordCard } from "./PasswordCard";
import { ProfileCard } from "./ProfileCard";
import { TagCard } from "./TagCard";

export function ProfileSection() {
  return (
    <>
      <ProfileCard />
      <TagCard />
      <PasswordCard />
    </>
  );
}
