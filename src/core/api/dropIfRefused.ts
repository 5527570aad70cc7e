import { isRefused, refusalStatus } from "./refusal";

/** These say nothing of what was sent: the session has ended, or the service has too much to do. */
const OTHER_REFUSALS: readonly (number | null)[] = [401, 408, 429];

/** A picture that the service won't take must not stand in the way of what is saved after it. */
export async function dropIfRefused<Reply>(
  upload: Promise<Reply>,
  drop: () => void,
): Promise<Reply> {
  try {
    return await upload;
  } catch (refusal) {
    if (isRefused(refusal) && !OTHER_REFUSALS.includes(refusalStatus(refusal))) drop();
    throw refusal;
  }
}
