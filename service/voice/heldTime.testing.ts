import type { Service } from "../kernel/service";

/** From now on what the service does later waits until the test lets time pass. */
export function holdTime(service: Service): (milliseconds: number) => void {
  const waiting = new Set<{ at: number; job: () => void }>();
  let now = 0;
  service.after = (delayMs, job) => {
    const entry = { at: now + delayMs, job };
    waiting.add(entry);
    return () => void waiting.delete(entry);
  };
  return (milliseconds) => {
    const end = now + milliseconds;
    for (;;) {
      const [next] = [...waiting].sort((a, b) => a.at - b.at);
      if (!next || next.at > end) break;
      waiting.delete(next);
      now = next.at;
      next.job();
    }
    now = end;
  };
}
