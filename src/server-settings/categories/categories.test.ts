/*
 * Checks the category list store together with the order in which the tab shows its categories.
 * Answers are held back, so the tests can look at the state before, between and after them: a new
 * order shows at once and is undone by a refusal, while a new name waits for the service. The last
 * cases check the plural forms used in the notes.
 */
import { expect, test } from "vitest";
import { refused } from "../../core/api/fakeService.testing";
import { counted } from "../../core/plural";
import type { ChannelCategory } from "../../core/records";
import { aLateAnswer, someServerSettings } from "../aServerSettings.testing";
import { categoriesInOrder } from "./categoryList";

const ORDER = "PATCH /channel-categories/5/reorder";

async function withCategories(answers: Record<string, unknown> = {}) {
  // Listed out of order on purpose, with two categories at position 2: those are then ordered by
  // id, which puts 1 before 2.
  const categories: ChannelCategory[] = [
    { id: 3, name: "Клуб", position: 7 },
    { id: 1, name: "Общее", position: 2 },
    { id: 2, name: "Игры", position: 2 },
  ];
  const settings = await someServerSettings({ categories, answers });
  const list = settings.categories.getState;
  // Merges the store's pending order and deletions into the page's list, as the tab does.
  const shown = () => categoriesInOrder(settings.guild.getState().categories, list());
  return {
    ...settings,
    list,
    names: () => shown().map(({ name }) => name),
    category: (id: number) => shown().find((one) => one.id === id)!,
  };
}

test("categories are numbered anew when one moves, and a refusal leads back", async () => {
  const late = aLateAnswer<unknown>();
  const { list, names, category, sent, error, pass } = await withCategories({
    [ORDER]: late.answer,
  });
  expect(names()).toEqual(["Общее", "Игры", "Клуб"]);
  // Category 1 is already first, so this move has nowhere to go and sends nothing.
  void list().move(category(1), "up");
  expect(sent(ORDER)).toEqual([]);
  // The second move builds on the first before any answer: 1, 2, 3 becomes 1, 3, 2 and then 3, 1,
  // 2.
  void list().move(category(3), "up");
  void list().move(category(3), "up");
  expect([names(), list().status]).toEqual([["Клуб", "Общее", "Игры"], "saving"]);
  await pass(0);
  // This answers the first order, after which the second goes out, numbered from 0 without gaps or
  // repeats.
  await late.give(undefined);
  expect(sent(ORDER).at(-1)).toEqual({
    categories: [
      { id: 3, position: 0 },
      { id: 1, position: 1 },
      { id: 2, position: 2 },
    ],
  });
  // The second order is refused, so the list returns to the first one, which was taken, and not to
  // the order at the start.
  await late.give(refused(403, "Нельзя."));
  expect([names(), list().status, error()]).toEqual([
    ["Общее", "Клуб", "Игры"],
    "error",
    "Нельзя.",
  ]);
  // As long as the store shows an ended status before it turns idle.
  await pass(2000);
  expect(list().status).toBe("idle");
});

test("a new name shows once the service has taken it", async () => {
  const late = aLateAnswer<unknown>();
  const { categories, list, names, category, pass } = await withCategories({
    "PATCH /channel-categories/2": late.answer,
  });
  list().startRenaming(category(2));
  // The blanks stay in the field but not in the name that is finally shown.
  categories.setState({ editingName: "  Партии " });
  void list().rename();
  await pass(0);
  // Unlike an order, a name is not shown ahead of the answer, and the field stays open.
  expect([names(), list().editingId]).toEqual([["Общее", "Игры", "Клуб"], 2]);
  await late.give(refused(409, "Уже есть."));
  expect(list(), "it can be sent again").toMatchObject({ editingId: 2, editingName: "  Партии " });
  void list().rename();
  await pass(0);
  await late.give(undefined);
  expect([names(), list().editingId]).toEqual([["Общее", "Партии", "Клуб"], null]);
});

test("a name that was only looked at stays as a colleague has changed it meanwhile", async () => {
  const { guild, list, names, category, sent } = await withCategories();
  list().startRenaming(category(2));
  // Stands for a change by someone else that reaches the page while the field is open and
  // untouched.
  guild.getState().upsertCategory({ ...category(2), name: "Партии" });
  await list().rename();
  expect([names(), list().editingId]).toEqual([["Общее", "Партии", "Клуб"], null]);
  // Sending the untouched name would have overwritten the colleague's.
  expect(sent("PATCH /channel-categories/2")).toEqual([]);
});

test("a refused category is told here, and its name stays", async () => {
  const { list, categories, error } = await withCategories();
  categories.setState({ isCreating: true, newName: "общее" });
  await list().create();
  expect(error()).toBe("Не удалось создать категорию.");
  expect(list()).toMatchObject({ status: "error", isCreating: true, newName: "общее" });
});

test.each([
  ["1 канал", [1, 21, 101]],
  ["2 канала", [2, 3, 4, 22]],
  ["5 каналов", [0, 5, 11, 12, 13, 14, 20, 111, 112]],
])("%s", (example, counts) => {
  // Only the word of the example counts; each number is put before it anew. 11 to 14, 111 and 112
  // are listed as they break the rule of the last digit.
  const [, word] = example.split(" ");
  expect(counts.map((count) => counted(count, "канал", "канала", "каналов"))).toEqual(
    counts.map((count) => `${count} ${word}`),
  );
});
