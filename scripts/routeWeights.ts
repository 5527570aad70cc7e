/*
 * Reads the manifest of a Vite build and adds up the gzipped sizes of the files that each page
 * pulls in through static imports. The figures build on each other: the frame is weighed without
 * the files of the sign-in, and a page without those of either.
 */
import { readFileSync } from "node:fs";
import { gzipSync } from "node:zlib";

interface Chunk {
  file: string;
  css?: string[];
  imports?: string[];
  dynamicImports?: string[];
}

const ENTRY = "index.html";
const FRAME = "src/shell/AppLayout.tsx";

/** What a visitor loads for each page of the built client, as lines to print. */
export function routeWeights(folder: string): string[] {
  const manifest = JSON.parse(readFileSync(`${folder}/.vite/manifest.json`, "utf8")) as Record<
    string,
    Chunk
  >;

  function filesOf(name: string, files = new Set<string>()): Set<string> {
    const chunk = manifest[name];
    // A file already in the set ends the walk, so circular imports can't recurse forever. A name
    // that the manifest lacks adds nothing and weighs 0 KB.
    if (!chunk || files.has(chunk.file)) return files;
    for (const file of [chunk.file, ...(chunk.css ?? [])]) files.add(file);
    for (const imported of chunk.imports ?? []) filesOf(imported, files);
    return files;
  }
  function weigh(names: readonly string[], known = new Set<string>()): string {
    const files = new Set(names.flatMap((name) => [...filesOf(name)]));
    const sizes = [...files]
      .filter((file) => !known.has(file))
      .map((file) => gzipSync(readFileSync(`${folder}/${file}`)).length);
    return `${(sizes.reduce((sum, size) => sum + size, 0) / 1024).toFixed(0)} KB`;
  }

  const atSignIn = filesOf(ENTRY);
  const inFrame = new Set([...atSignIn, ...filesOf(FRAME)]);
  // Only what the entry itself imports dynamically is listed; imports nested deeper get no line.
  const pages = (manifest[ENTRY]?.dynamicImports ?? []).filter(
    (name) => name.startsWith("src/") && name !== FRAME,
  );
  return [
    `sign-in: ${weigh([ENTRY])}`,
    `frame of the signed-in pages: ${weigh([FRAME], atSignIn)} more`,
    ...pages.map((name) => `${name}: ${weigh([name], inFrame)} more`),
  ];
}
