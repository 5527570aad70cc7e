import { fileURLToPath } from "node:url";
import { defineConfig } from "vitest/config";
// Vite wants an ending here, unlike everywhere else.
import { singleIcons } from "./scripts/singleIcons.js";

/** As the browser tests have it: dates in texts are local, and must not depend on who runs the tests. */
process.env.TZ = "Europe/Moscow";

/** These only end what hangs: a busy machine may take its time. */
const LIMITS = {
  testTimeout: 20_000,
  hookTimeout: 20_000,
  expect: { poll: { timeout: 15_000 } },
};

export default defineConfig({
  test: {
    projects: [
      {
        plugins: [singleIcons()],
        resolve: {
          alias: [
            // In this pool packages resolve as for Node, where axios has no browser adapter.
            { find: /^axios$/, replacement: "axios/dist/browser/axios.cjs" },
            {
              find: /^@testing-library\/react$/,
              replacement: fileURLToPath(new URL("scripts/testingLibrary.ts", import.meta.url)),
            },
          ],
        },
        test: {
          ...LIMITS,
          name: "client",
          environment: "jsdom",
          pool: "vmThreads",
          include: ["src/**/*.test.{ts,tsx}"],
          css: false,
          unstubGlobals: true,
          restoreMocks: true,
          setupFiles: ["scripts/patientWaits.ts"],
        },
      },
      {
        test: {
          ...LIMITS,
          name: "service",
          environment: "node",
          // Processes, since some tests measure how much of the processor they take.
          pool: "forks",
          // Its files share no state but what they start, so that the modules are loaded once.
          isolate: false,
          include: ["service/**/*.test.ts"],
        },
      },
    ],
  },
});
