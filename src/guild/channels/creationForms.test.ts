/*
 * Checks the form for a new channel on a whole guild page with a faked service. Guild 1 holds one
 * category with one text channel, and the cases cover a taken name, typing during a request, and a
 * request that fails while another guild's form is looked at.
 */
import { expect, test } from "vitest";
import { settled } from "../../core/aClock.testing";
import { aGuildPage, answersAbout, aTextChannel } from "../page/aGuildPage.testing";

const CREATE = "POST /channels/1/create";
const category = { id: 3, name: "Общее", position: 1 };

async function openForm(answer: unknown) {
  const channels = [aTextChannel(5, { name: "Новости", category })];
  const page = aGuildPage({ ...answersAbout(1, { channels }), [CREATE]: answer });
  await page.open(1);
  const form = page.stores.creationForms(1).channel;
  return { ...page, form, now: form.getState };
}

test("a name that the category has already is told, and stays to be changed", async () => {
  const { form, now, asked } = await openForm({});
  // Differs from the existing "Новости" in its capital and the spaces around it, and still counts
  // as the same name.
  form.setState({ name: " новости " });
  expect(await now().create(3)).toBeNull();
  expect(now()).toMatchObject({
    name: " новости ",
    error: "Такой канал в этой категории уже есть.",
  });
  expect(asked(CREATE)).toBe(0);
});

test("what is typed while a channel is made is the next one's name", async () => {
  const { form, now, channelIds } = await openForm(aTextChannel(8, { name: "фото", category }));
  form.setState({ name: "фото" });
  const made = now().create(3);
  form.setState({ name: "фотоальбом" });
  expect(await made).toMatchObject({ id: 8 });
  // "фото" was sent and the field held "фотоальбом" when the answer came, so just the sent part is
  // cut off and "альбом" remains.
  expect([now().name, channelIds()]).toEqual(["альбом", [5, 8]]);
});

test("what is on its way in one guild is neither shown nor refused in another", async () => {
  let refuse = (): void => {};
  const late = () => new Promise((_, reject) => (refuse = () => reject(new Error("cut"))));
  const { form, now, stores } = await openForm(late);
  form.setState({ name: "фото" });
  const made = now().create(3);
  const other = stores.creationForms(2).channel.getState;
  expect(other()).toMatchObject({ name: "", busy: false });
  // The request must be under way first: until late has been called, refuse is still the empty
  // function and made would never end.
  await settled();
  refuse();
  await made;
  expect([now().name, other().error]).toEqual(["фото", null]);
});
