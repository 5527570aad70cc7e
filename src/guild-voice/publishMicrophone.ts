/*
 * Starts the microphone and passes a failure to the room's handler instead of throwing it.
 */
import type { GuildVoiceRoom } from "./guildVoiceRoom";

export const MICROPHONE_UNAVAILABLE = "Микрофон недоступен. Вы подключены в режиме прослушивания.";

/** Without a microphone the member stays and listens, and reads why. Never fails. */
export async function publishMicrophone(
  { microphone, holdSession }: Pick<GuildVoiceRoom, "microphone" | "holdSession">,
  options?: { atOnce?: boolean },
): Promise<void> {
  // Taken before the await, so that a failure from a session that has ended meanwhile is not
  // reported in the next one.
  const isCurrent = holdSession();
  let failure: unknown = null;
  let isPublished = false;
  try {
    isPublished = (await microphone.start()) !== null;
  } catch (error) {
    failure = error;
  }
  // A start that gives null without throwing counts as a failure too, with null as its cause.
  if (isCurrent() && !isPublished) {
    microphone.handleMicFailure(failure, MICROPHONE_UNAVAILABLE, options);
  }
}
