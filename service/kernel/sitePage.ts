import { readFileSync } from "node:fs";
import { join } from "node:path";
import { html, raw } from "hono/html";

/** What isn't the client's: the feeds of the installable apps, and how the pages below look. */
export const SITE_FOLDER = join(import.meta.dirname, "..", "site");

const STYLE = raw(readFileSync(join(SITE_FOLDER, "site.css"), "utf8"));

type Html = ReturnType<typeof html>;

/** A page for people that the service makes itself. */
export function sitePage(title: string, content: Html): Html {
  return html`<!doctype html>
    <html lang="ru">
      <head>
        <meta charset="utf-8" />
        <meta name="viewport" content="width=device-width" />
        <title>${title} · Velmora</title>
        <style>
          ${STYLE}
        </style>
      </head>
      <body>
        <main>
          <h1>${title}</h1>
          ${content}
        </main>
      </body>
    </html>`;
}
