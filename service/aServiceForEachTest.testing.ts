import { afterAll, afterEach, beforeAll, beforeEach, vi } from "vitest";
import type { Settings } from "./settings";
import { startTestService, type TestService } from "./aService.testing";

/** One service for all tests of a file, for tests that open accounts of their own. */
export function sharedTestService(settings?: Partial<Settings>): TestService {
  const running = {} as TestService;
  beforeAll(async () => void Object.assign(running, await startTestService(settings)));
  afterAll(() => running.close());
  return running;
}

/** A new service for each test, for tests that need the world or the clock to themselves. */
export function freshTestService(settings?: Partial<Settings>): TestService {
  const running = {} as TestService;
  beforeEach(async () => void Object.assign(running, await startTestService(settings)));
  afterEach(async () => {
    vi.useRealTimers();
    await running.close();
  });
  return running;
}
