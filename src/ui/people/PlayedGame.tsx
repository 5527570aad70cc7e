import type { PresenceActivity } from "../../core/records";
import { resolveActivitySteamUrl } from "../../core/session/recognizedGames";

/** What somebody plays, with a link to the game's page where it is known. */
export function PlayedGame({ activity }: { activity: PresenceActivity }) {
  const page = resolveActivitySteamUrl(activity);
  const label = `Играет в ${activity.name}`;
  return page ? (
    <a href={page} target="_blank" rel="noreferrer" onClick={(event) => event.stopPropagation()}>
      {label}
    </a>
  ) : (
    <span>{label}</span>
  );
}
