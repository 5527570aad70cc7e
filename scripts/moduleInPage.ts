import type { JSHandle, Page } from "@playwright/test";
import { bundleScript } from "./worklets";

/** A script of this folder, loaded into a page, where `evaluate` calls its functions. */
export async function moduleInPage<Module extends object>(
  page: Page,
  script: string,
): Promise<JSHandle<Module>> {
  const source = await bundleScript(`scripts/${script}`);
  return page.evaluateHandle(
    (text) =>
      import(URL.createObjectURL(new Blob([text], { type: "text/javascript" }))) as Promise<Module>,
    source,
  );
}
