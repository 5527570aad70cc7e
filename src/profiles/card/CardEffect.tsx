import { Dragon } from "../../ui/people/Dragon";

/** What a profile effect draws over the card. */
export function CardEffect() {
  return (
    <div className="profile-card-effect" aria-hidden>
      <span className="profile-card-frame" />
      <span className="profile-card-glow" />
      <Dragon className="profile-card-dragon" />
      <Dragon className="profile-card-dragon is-secondary" />
    </div>
  );
}
