/**
 * All tabs of a browser hear the same news. Runs the job in one of them at a time: the next one has its turn when
 * the job has ended or failed, or its tab has gone. The signal gives up waiting.
 */
export async function inOneTab(
  name: string,
  job: () => Promise<void>,
  signal?: AbortSignal,
): Promise<void> {
  // Missing on pages that the browser holds for insecure.
  const locks = navigator.locks as LockManager | undefined;
  await (locks ? locks.request(name, { signal }, job) : job());
}
