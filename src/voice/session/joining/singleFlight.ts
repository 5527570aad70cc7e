/** Work of which one run serves everybody who asks for it meanwhile. */
export interface SingleFlight<T> {
  readonly running: Promise<T> | null;
  run(work: () => Promise<T>): Promise<T>;
  /** The next run begins anew, beside one that nobody wants any more. */
  forget(): void;
}

export function createSingleFlight<T>(): SingleFlight<T> {
  let running: Promise<T> | null = null;
  return {
    get running() {
      return running;
    },
    run(work) {
      if (!running) {
        const flight = work().finally(() => {
          if (running === flight) {
            running = null;
          }
        });
        running = flight;
      }
      return running;
    },
    forget() {
      running = null;
    },
  };
}
