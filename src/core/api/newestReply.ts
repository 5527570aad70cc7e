/**
 * For what is asked for again before the last reply has come, like a search while it is typed. Replies
 * may overtake each other, and only the one to the newest request counts:
 *
 *     const begin = newestReply();
 *     await attempt(() => findGuilds(text), { isCurrent: begin(), ... });
 */
export function newestReply(): () => () => boolean {
  let newest = 0;
  return () => {
    newest += 1;
    const turn = newest;
    return () => turn === newest;
  };
}
