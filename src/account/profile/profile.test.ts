/*
 * Tests the stores behind the profile page: the profile form, server tags, password change and the
 * confirmation letter. Most cases sign in to a test session whose account calls are mocks, and
 * then drive a store by its own methods without rendering anything. Several start an action
 * without awaiting it and change the form meanwhile, as the stores must cope with a user who
 * doesn't wait. Drafts go through browser storage, which is emptied before each test.
 */
import { beforeEach, describe, expect, test, vi } from "vitest";
import { fakeService } from "../../core/api/fakeService.testing";
import { storedDraft } from "../../core/drafts";
import type { Guild } from "../../core/records";
import { aRefusal, aSignedInSession } from "../../core/session/aSession.testing";
import { createEmailLetter } from "./emailLetter";
import { createPasswordChange } from "./passwordChange";
import { createProfileForm } from "./profileForm";
import { findServerTags, withChosenTag } from "./serverTags";

/**
 * The type is empty unless given, so a picture's kind must then be told from its name.
 */
const aFile = (name: string, type = "") => new File(["x"], name, { type });

beforeEach(() => {
  // Every picked file gets the same preview address, which the tests can compare. Object.assign
  // adds the two methods to URL and leaves the rest of it usable.
  vi.stubGlobal(
    "URL",
    Object.assign(URL, { createObjectURL: () => "blob:picked", revokeObjectURL: () => {} }),
  );
  localStorage.clear();
  sessionStorage.clear();
});

/**
 * Signs in with an old avatar, and starts the form as an opened page would. The result's now reads
 * the state afresh at each call, since an object taken earlier wouldn't show later changes; leave
 * ends what start began.
 */
async function aForm(fields: Parameters<typeof aSignedInSession>[0] = {}) {
  const { session, account } = await aSignedInSession({ avatar: "/old.png", ...fields });
  const form = createProfileForm(session);
  const leave = form.getState().start();
  return { form, account, session, now: form.getState, leave };
}

describe("the profile", () => {
  test("is saved in three steps, and after a failure only the rest is sent again", async () => {
    const { form, account, now } = await aForm();
    now().pickAvatar(aFile("a.png"));
    now().pickCover(aFile("c.png"));
    now().changeUsername("  Ирина ");
    expect(now().avatarPreview).toBe("blob:picked");
    account.uploadAvatar.mockResolvedValue({ avatar: "/new.png" });
    // Fails once, between the avatar and the data: the avatar is done by then, and the name must
    // not be sent yet.
    account.uploadCover.mockRejectedValueOnce(aRefusal(503, "Сервис занят."));
    await now().save();
    expect(now()).toMatchObject({ avatarFile: null, error: "Сервис занят.", busy: false });
    // The saved picture carries a number in its address, and the picked file's preview is gone.
    expect(now().avatarPreview).toMatch(/\/new\.png\?v=\d+$/);
    expect(account.updateProfile).not.toHaveBeenCalled();

    // A 503 has left the cover in the form, so this save can send it without another pick.
    account.uploadCover.mockResolvedValue({ cover: "/c.png" });
    account.updateProfile.mockResolvedValue({ username: "Ирина" });
    // A second press doesn't repeat a step.
    await Promise.all([now().save(), now().save()]);
    expect(account.uploadAvatar).toHaveBeenCalledTimes(1);
    // Only what differs is sent, and trimmed: "  Ирина " goes out as "Ирина", and the untouched
    // address not at all.
    expect(account.updateProfile.mock.calls).toEqual([[{ username: "Ирина" }]]);
    expect(now()).toMatchObject({
      message: "Обложка обновлена. Данные сохранены",
      username: "Ирина",
    });
    // A blank address counts as no change rather than as a wish to remove it.
    form.setState({ email: "  " });
    await now().save();
    expect(now().message).toBe("Нет изменений");
  });

  test("can be saved after a refused picture, which is let go, or without one that is taken back", async () => {
    const { account, now } = await aForm();
    now().pickAvatar(aFile("wrong.png"));
    // Taken back before saving, so no upload begins and there is nothing to save.
    now().dropAvatar();
    await now().save();
    expect(now()).toMatchObject({ avatarPreview: "", message: "Нет изменений" });
    now().pickAvatar(aFile("a.heic"));
    now().pickCover(aFile("c.png"));
    now().changeUsername("Ирина");
    // Refusals that another try wouldn't change. Unlike after the 503 above, the picture is let
    // go, or it would block each later save.
    account.uploadAvatar.mockRejectedValue(aRefusal(403, "Картинка нарушает правила."));
    account.uploadCover.mockRejectedValue(aRefusal(413, "Файл слишком большой."));
    // Each save stops at its first refusal: this one at the avatar, the second at the cover, and
    // the third gets through to the name.
    await now().save();
    const error = "Картинка нарушает правила.";
    expect(now()).toMatchObject({ avatarFile: null, avatarPreview: "", error });
    await now().save();
    expect(now()).toMatchObject({ coverFile: null, error: "Файл слишком большой." });
    await now().save();
    expect(now()).toMatchObject({ error: null, message: "Данные сохранены" });
  });

  test("a picture taken back on its way ends there, and the rest is saved", async () => {
    const { account, now } = await aForm();
    // An upload that never ends by itself: it fails only when its signal is aborted, so the test
    // would hang if taking back didn't reach it.
    account.uploadAvatar.mockImplementation(
      (_file, signal) =>
        new Promise((_, fail) => signal?.addEventListener("abort", () => fail(new Error("ended")))),
    );
    now().pickAvatar(aFile("huge.png"));
    now().pickCover(aFile("wrong.png"));
    now().changeUsername("Ирина");
    // Not awaited, so that both pictures are taken back while the avatar is on its way.
    const saving = now().save();
    // The cover's turn hasn't come yet, so it is dropped without ever being sent.
    now().dropCover();
    now().dropAvatar();
    await saving;
    expect(account.uploadCover).not.toHaveBeenCalled();
    // The ended upload is no failure to the user: there is no error, and the name is saved in the
    // same run.
    expect(now()).toMatchObject({ avatarFile: null, error: null, message: "Данные сохранены" });
  });

  // The ending counts in capitals too, and either subscription is enough for a moving avatar.
  test.each([
    ["a.GIF", {}, false],
    ["a.gif", { subscriptionPremium: true }, true],
    ["a.gif", { subscriptionPro: true }, true],
    ["a.png", {}, true],
  ])("takes the avatar %s with %o: %s", async (name, fields, isTaken) => {
    const { now } = await aForm(fields);
    // Picked first to show that a refused file also takes the earlier one away: after "a.GIF" the
    // preview is empty, not that of first.png.
    now().pickAvatar(aFile("first.png"));
    now().pickAvatar(aFile(name));
    expect(Boolean(now().avatarFile)).toBe(isTaken);
    expect(now().avatarPreview).toBe(isTaken ? "blob:picked" : "");
    // Here the name has no ending, so the type gives the GIF away. As a cover it is refused in all
    // four rows, also with a subscription.
    now().pickCover(aFile("moving", "image/gif"));
    expect([now().coverFile, now().error]).toEqual([null, expect.stringContaining("GIF-обложка")]);
  });

  test("keeps what is typed while other news of the account arrive", async () => {
    const { now, session, account } = await aForm();
    now().changeUsername("Ири");
    now().changeEmail("new@");
    // Plays news from the service: the account as it is now, with some fields changed, read again
    // by the session.
    const refresh = async (fields: object) => {
      account.getMe.mockResolvedValue({ ...session.getState().user!, ...fields });
      await session.getState().refreshUser();
    };
    await refresh({ status: "idle", coinsBalance: 5 });
    expect(now()).toMatchObject({ username: "Ири", email: "new@" });
    // Now the very fields that are being edited change elsewhere, and the typed text still wins.
    await refresh({ username: "Ирэн", email: "iren@velmora.test" });
    expect(now()).toMatchObject({ username: "Ири", email: "new@" });

    // Who types on while it is being saved loses no letter.
    account.updateProfile.mockResolvedValue({ username: "Ирина" });
    now().changeUsername("Ирина");
    const saving = now().save();
    // Typed after the save has begun. The answer says "Ирина", and must not be written over the
    // longer name.
    now().changeUsername("Ирина К");
    await saving;
    expect(now().username).toBe("Ирина К");
  });
});

test("what was typed waits for who comes back, until the account has it", async () => {
  const { now, session, account, leave } = await aForm({
    username: "Ира",
    email: "ira@velmora.test",
  });
  // A new form on the same session, as when the page is opened again.
  const comeBack = () => {
    const form = createProfileForm(session);
    form.getState().start();
    return form.getState;
  };
  now().changeUsername("Ирина");
  leave();
  const back = comeBack();
  // The typed name comes from the draft; the untouched address comes from the account.
  expect(back()).toMatchObject({ username: "Ирина", email: "ira@velmora.test" });
  account.updateProfile.mockResolvedValue({ username: "Ирина" });
  await back().save();

  // After the save no draft may be left: an old "Ирина" would hide the newer "Ирэн".
  account.getMe.mockResolvedValue({ ...session.getState().user!, username: "Ирэн" });
  await session.getState().refreshUser();
  expect(comeBack()().username, "changed on another device since").toBe("Ирэн");
});

test("server tags are listed once, and the chosen one always", () => {
  // Holds just these three fields, which is why it has to be cast by way of unknown.
  const guild = (tag: string | null, name: string, isPro = true) =>
    ({ tag, name, isPro }) as unknown as Guild;
  // "vlm" and "VLM" are one tag, and the first server names it. Servers without PRO or without a
  // tag are left out, and an empty name becomes "Сервер".
  const tags = findServerTags([
    guild("vlm", "Первый"),
    guild("VLM", "Второй"),
    guild("sad", "Сад", false),
    guild(null, "Без тега"),
    guild("dom", ""),
  ]);
  expect(tags).toEqual([
    { tag: "VLM", name: "Первый" },
    { tag: "DOM", name: "Сервер" },
  ]);
  // The very same array, not a copy, when the chosen tag is already listed; otherwise it is added
  // at the end.
  expect(withChosenTag(tags, "DOM")).toBe(tags);
  expect(withChosenTag(tags, "OLD").at(-1)).toEqual({ tag: "OLD", name: "Выбранный тег" });
});

// The rows cover a missing old password, a new one of blanks only, and one that is too short. The
// error must name the field, and the service must hear nothing.
test.each([
  ["", "long enough", "current"],
  ["secret", "   ", "next"],
  ["secret", "short", "next"],
])("the passwords '%s' and '%s' are not sent", async (current, next, field) => {
  const service = fakeService();
  const password = createPasswordChange((await aSignedInSession()).session);
  password.setState({ current, next });
  await password.getState().submit();
  expect(password.getState().error).toMatchObject({ field });
  expect(service.asked).toEqual([]);
});

test("an address that was confirmed elsewhere is known as such once a letter is asked for", async () => {
  // Both answers at once: alreadyVerified has to be looked at first, or sent: false would tell the
  // user to check the mail server.
  fakeService({ "POST /auth/verify-email/resend": { alreadyVerified: true, sent: false } });
  const { session, account } = await aSignedInSession({ emailVerifiedAt: null });
  const emailVerifiedAt = "2026-01-01T00:00:00Z";
  account.getMe.mockResolvedValue({ ...session.getState().user!, emailVerifiedAt });
  const letter = createEmailLetter(session);
  await letter.getState().send();
  expect(letter.getState().message).toBe("Email уже подтвержден.");
  // send doesn't wait for the account to be read again, so the date may come a little later than
  // the message.
  await expect.poll(() => session.getState().user?.emailVerifiedAt).toBe(emailVerifiedAt);
});

test("passwords go out as typed, and a new one costs nothing that waits to be sent", async () => {
  const service = fakeService();
  const { session } = await aSignedInSession();
  // A draft of quite another form, to see that the logout after the change leaves it in place.
  const draft = storedDraft({ userId: 7, name: "newTicket" }, (stored) => stored);
  draft.write("Не слышно");
  const password = createPasswordChange(session);
  password.setState({ current: " old one ", next: " new one " });
  await password.getState().submit();
  // The spaces at both ends are still there: trimming them would send a different password from
  // the one typed.
  expect(service.bodies).toEqual([{ currentPassword: " old one ", newPassword: " new one " }]);
  expect(session.getState()).toMatchObject({
    user: null,
    farewell: "Пароль изменен. Войдите снова.",
  });
  expect(draft.read()).toBe("Не слышно");
});
