import type { Hono } from "hono";
import { html } from "hono/html";
import { fileAnswer } from "./clientFiles";
import { SITE_FOLDER, sitePage } from "./sitePage";

const PAGES: Record<string, [title: string, text: string]> = {
  download: [
    "Приложения Velmora",
    "На этом адресе работает местный сервис: установщиков у него нет. Velmora открывается прямо в браузере.",
  ],
  terms: [
    "Условия использования",
    "Это местный сервис для разработки и показа. Он работает на вашем компьютере, и распоряжаетесь им вы.",
  ],
  privacy: [
    "Политика конфиденциальности",
    "Всё, что вы здесь пишете и загружаете, хранится в папке данных этого сервиса и никуда не отправляется.",
  ],
};

/** What a full site has beside the client: its pages for people and the feeds of the installable apps. */
export const sitePages = {
  pages(site: Hono): void {
    for (const [name, [title, text]] of Object.entries(PAGES)) {
      const page = sitePage(
        title,
        html`<p>${text}</p>
          <p><a href="/">На главную</a></p>`,
      );
      site.on("GET", [`/${name}`, `/${name}/`], (context) => context.html(page));
    }
    site.get("/downloads/*", async (context) => {
      // The feeds are examples: there are no installers behind them.
      return (await fileAnswer(SITE_FOLDER, context.req.path)) ?? context.redirect("/download/");
    });
  },
};
