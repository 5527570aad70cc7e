import { defineConfig } from "vitest/config";

export default defineConfig({
  test: {
    projects: [
      {
        // In this pool packages resolve as for Node, where axios has no browser adapter.
        resolve: { alias: { axios: "axios/dist/browser/axios.cjs" } },
        test: {
          name: "client",
          environment: "jsdom",
          pool: "vmThreads",
          include: ["src/**/*.test.{ts,tsx}"],
          css: false,
          unstubGlobals: true,
          restoreMocks: true,
        },
      },
      {
        test: {
          name: "service",
          environment: "node",
          include: ["service/**/*.test.ts"],
        },
      },
    ],
  },
});
