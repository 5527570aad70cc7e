import { mayReload } from "./lazyImport";

/** The client's own files, as far as they are there or on their way. */
const files = new Map<string, Promise<void>>();
for (const element of document.querySelectorAll("script, link")) {
  const address = element.getAttribute("src") ?? element.getAttribute("href");
  if (address) files.set(address, Promise.resolve());
}

/** The build puts this in the place of every `import()` and names the files that the part consists of. */
export async function importPart<T>(
  begin: () => Promise<T>,
  names: readonly string[] = [],
): Promise<T> {
  await Promise.all(
    names.map((name) => {
      const address = import.meta.env.BASE_URL + name;
      const file = files.get(address) ?? loadFile(address);
      files.set(address, file);
      return file;
    }),
  );
  return begin();
}

async function loadFile(address: string): Promise<void> {
  try {
    if (address.endsWith(".css")) {
      await addLink("stylesheet", address);
    } else if (mayReload()) {
      addLink("modulepreload", address).catch(() => files.delete(address));
    } else {
      // Some browsers remember for the life of a page that a module could not be had. Where no reload may cure
      // that, they are asked for it only once its files are there.
      await fetchScript(address);
    }
  } catch (error) {
    files.delete(address);
    // As browsers word it: by that a missing part is known.
    throw new Error(`Failed to fetch dynamically imported module: ${address}`, { cause: error });
  }
}

function addLink(rel: string, address: string): Promise<void> {
  const link = document.createElement("link");
  Object.assign(link, { rel, crossOrigin: "", href: address });
  return new Promise((resolve, reject) => {
    link.onload = () => resolve();
    link.onerror = () => {
      link.remove();
      reject(new Error("The file can't be had"));
    };
    document.head.append(link);
  });
}

/** Leaves it in the browser's cache, where the module is taken from. */
async function fetchScript(address: string): Promise<void> {
  const response = await fetch(address);
  // Many hosts answer with the page itself where there is no file.
  const isPage = response.headers.get("content-type")?.includes("text/html");
  if (!response.ok || isPage) throw new Error(`The answer is ${response.status} and no script`);
  await response.arrayBuffer();
}
