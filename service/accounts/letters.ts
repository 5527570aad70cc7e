/*
 * Keeps letters in a table instead of mailing them and shows them on a page and as JSON.
 * sendLetter stores a letter, cuts the table down and prints the link; both views read that table
 * when they are asked. The html tag escapes what is put into it, so markup in a subject or a text
 * shows as plain characters.
 */
import type { Hono } from "hono";
import { html } from "hono/html";
import type { Id, Time } from "../../src/core/records";
import { isAskedHere } from "../kernel/origins";
import type { Service } from "../kernel/service";
import { sitePage } from "../kernel/sitePage";
import { isoNow } from "../kernel/time";
import { defineTable } from "../kernel/world";

const KEPT = 100;

interface Letter {
  id: Id;
  to: string;
  subject: string;
  text: string;
  link: string;
  createdAt: Time;
}

const sent = defineTable<Letter>("letters");

/** No mail leaves this machine: letters are printed and can be read at "/letters". */
export function sendLetter(service: Service, letter: Omit<Letter, "id" | "createdAt">): void {
  sent(service).insert({ ...letter, createdAt: isoNow(service) });
  // Cut after the insert, so the new letter counts among the hundred: the 101st pushes out the
  // oldest.
  sent(service).keepNewest(KEPT);
  service.log(`Letter to ${letter.to}: ${letter.subject}\n  ${letter.link}`);
}

export const letters = {
  pages(site: Hono, service: Service): void {
    // Their links open accounts, so the neighbours in the network don't get to see them.
    for (const path of ["/letters", "/letters.json"]) {
      // Has to be registered before the two routes below: Hono runs handlers in the order they
      // were added, and a route placed earlier would answer without this check.
      site.use(path, async (context, next) =>
        isAskedHere(context) ? next() : context.text("Not found", 404),
      );
    }
    const newestFirst = (): Letter[] => sent(service).all().reverse();
    site.get("/letters.json", (context) => context.json(newestFirst()));
    site.get("/letters", (context) =>
      context.html(
        sitePage(
          "Письма",
          html`<p>Отсюда письма никуда не уходят: их можно прочитать только здесь.</p>
            ${newestFirst().map(
              (letter) =>
                html`<article>
                  <h2>${letter.subject}</h2>
                  <p>${letter.to}, ${new Date(letter.createdAt).toLocaleString("ru-RU")}</p>
                  <p>${letter.text}</p>
                  <p><a href="${letter.link}">${letter.link}</a></p>
                </article>`,
            )}`,
        ),
      ),
    );
  },
};
