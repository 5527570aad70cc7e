import { isUnknown } from "./refusal";

interface Doubt {
  read: () => boolean;
  write: (isInDoubt: boolean) => void;
}

/**
 * Sends what a second try would do twice, where nothing tells whether it was done. It is in doubt until the
 * service has answered, since whoever leaves the page meanwhile never hears the answer; a refusal says nothing
 * of the try before. Whoever finds a doubt asks the user before sending.
 */
export async function sendInDoubt<Answer>(
  send: () => Promise<Answer>,
  doubt: Doubt,
): Promise<Answer> {
  const wasInDoubt = doubt.read();
  doubt.write(true);
  try {
    const answer = await send();
    doubt.write(false);
    return answer;
  } catch (failure) {
    if (!isUnknown(failure)) doubt.write(wasInDoubt);
    throw failure;
  }
}
