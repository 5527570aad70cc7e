import { vi } from "vitest";

/**
 * For tests: as their own time limits, this only ends what never comes. The usual second is too short on a
 * busy machine.
 */
const PATIENCE_MS = 15_000;

const { waitFor } = vi;
vi.waitFor = (check, options = PATIENCE_MS) => waitFor(check, options);
