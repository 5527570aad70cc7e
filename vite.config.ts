import react from "@vitejs/plugin-react";
import { defineConfig } from "vite";
// Vite wants an ending here, unlike everywhere else.
import { partsFetchedFirst } from "./scripts/partsFetchedFirst.js";
import { worklets } from "./scripts/worklets.js";

const SERVICE = process.env.SERVICE_ORIGIN ?? "http://127.0.0.1:4000";

export default defineConfig({
  plugins: [react(), worklets(), partsFetchedFirst()],
  build: {
    target: "es2022",
    manifest: true,
    chunkSizeWarningLimit: 900,
  },
  server: {
    // Pages and API share one origin in every setting, so that cookies work the same way.
    proxy: {
      "/api": SERVICE,
      "/uploads": SERVICE,
      "/downloads": SERVICE,
      "/pay": SERVICE,
      "/letters": SERVICE,
      "/letters.json": SERVICE,
      "/socket.io": { target: SERVICE, ws: true },
    },
  },
});
