import type { Plugin } from "vite";

/** What Vite calls for each `import()` of the built client. */
const HELPER = "\0vite/preload-helper.js";

/** Lets the parts of the built client come through `src/core/importPart.ts`. */
export function partsFetchedFirst(): Plugin {
  let isReplaced = false;
  return {
    name: "parts-fetched-first",
    apply: "build",
    enforce: "pre",
    config: () => ({
      build: {
        modulePreload: {
          // A part of a single file would else come without a list.
          resolveDependencies: (file, files) => (files.length > 0 ? files : [file]),
        },
      },
    }),
    load(id) {
      if (id !== HELPER) return null;
      isReplaced = true;
      return `export { importPart as __vitePreload } from "/src/core/importPart.ts";`;
    },
    buildEnd(error) {
      if (!error && !isReplaced) this.error("Vite has another way to load parts by now.");
    },
  };
}
