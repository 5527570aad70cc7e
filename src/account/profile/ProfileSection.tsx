/*
 * Stacks the cards for profile, tag and password, and loads their styles.
 */
import { PasswordCard } from "./PasswordCard";
import { ProfileCard } from "./ProfileCard";
import { TagCard } from "./TagCard";
import "./profile.css";

export function ProfileSection() {
  return (
    <>
      <ProfileCard />
      <TagCard />
      <PasswordCard />
    </>
  );
}
