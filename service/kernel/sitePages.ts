import { join } from "node:path";
import type { Hono } from "hono";
import { fileAnswer } from "./clientFiles";

const FOLDER = join(import.meta.dirname, "..", "site");

/** What a full site has beside the client: its pages for people and the feeds of the installable apps. */
export const sitePages = {
  pages(site: Hono): void {
    for (const page of ["download", "terms", "privacy"]) {
      site.on("GET", [`/${page}`, `/${page}/`], async (context) => {
        return (await fileAnswer(FOLDER, `${page}.html`)) ?? context.notFound();
      });
    }
    site.get("/downloads/*", async (context) => {
      // The feeds are examples: there are no installers behind them.
      return (await fileAnswer(FOLDER, context.req.path)) ?? context.redirect("/download/");
    });
  },
};
