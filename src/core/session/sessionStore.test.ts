import { beforeEach, describe, expect, test } from "vitest";
import { settled } from "../aClock.testing";
import type { AuthUser } from "../records";
import { aRefusal, aSession, aSignedInSession, aUser, noAnswer } from "./aSession.testing";

beforeEach(() => localStorage.clear());

/** A reply that arrives when the test says so. */
function later<T>() {
  let arrive!: (value: T) => void;
  let fail!: (error: unknown) => void;
  const reply = new Promise<T>((resolve, reject) => {
    arrive = resolve;
    fail = reject;
  });
  return { reply, arrive, fail };
}

describe("a load that fails", () => {
  const nonsense = async () => ({ id: "nobody" }) as unknown as AuthUser;
  const refused = (status: number) => () => Promise.reject(aRefusal(status));

  test.each([
    { answer: "401", answering: refused(401), signsOut: true },
    { answer: "403", answering: refused(403), signsOut: true },
    { answer: "502", answering: refused(502), signsOut: false },
    { answer: "nothing", answering: () => Promise.reject(noAnswer), signsOut: false },
    { answer: "nonsense", answering: nonsense, signsOut: false },
  ])("with $answer leads to the sign-in: $signsOut", async ({ answering, signsOut }) => {
    const { account, value, pass } = await aSignedInSession();
    account.getMe.mockImplementation(answering);
    await value().refreshUser();
    expect(value().user === null).toBe(signsOut);
    account.getMe.mockResolvedValue(aUser({ walletBalance: 600 }));
    await pass(10_000);
    expect(value().user?.walletBalance, "money that came").toBe(signsOut ? undefined : 600);

    const atStart = aSession();
    atStart.account.getMe.mockImplementation(answering);
    atStart.session.getState().begin();
    await atStart.pass(0);
    expect(atStart.value()).toMatchObject({ loading: !signsOut, serviceSilent: !signsOut });

    atStart.account.getMe.mockResolvedValue(aUser());
    await atStart.pass(10_000);
    expect(atStart.value().user !== null, "it asks again by itself").toBe(!signsOut);
    expect(atStart.value()).toMatchObject({ loading: false, serviceSilent: false });
  });

  test.each([
    { status: 400, message: "Обновите страницу.", farewell: "Обновите страницу." },
    { status: 404, farewell: null },
    { status: 423, message: "Вход заблокирован.", farewell: null, blockInfo: "Вход заблокирован." },
    { status: 408, isWaiting: true },
    { status: 429, isWaiting: true },
  ])(
    "with $status at the start, and leaves who is signed in alone",
    async ({ status, message, farewell = null, blockInfo = null, isWaiting = false }) => {
      const { session, account, value, pass } = aSession();
      account.getMe.mockRejectedValue(aRefusal(status, message));
      session.getState().begin();
      await pass(0);
      expect(value()).toMatchObject({ loading: isWaiting, farewell, blockInfo });

      const signedIn = await aSignedInSession();
      signedIn.account.getMe.mockRejectedValue(aRefusal(status, message));
      await signedIn.value().refreshUser();
      expect(signedIn.value().user).toEqual(aUser());
    },
  );

  test("to end at all is told, and asked again at a press", async () => {
    const { session, account, value, pass } = aSession();
    account.getMe.mockReturnValueOnce(new Promise(() => {}));
    session.getState().begin();
    await pass(7000);
    expect(value().serviceSilent).toBe(false);
    await pass(1000);
    expect(value()).toMatchObject({ loading: true, serviceSilent: true });
    account.getMe.mockResolvedValue(aUser());
    value().askAgain();
    await pass(0);
    expect(value()).toMatchObject({ user: aUser(), loading: false, serviceSilent: false });
  });

  test("at the start ends the waiting, and explains a block", async () => {
    const { session, account, value } = aSession();
    account.getMe.mockRejectedValue(aRefusal(403, "Учётная запись ЗАБЛОКИРОВАНА."));
    session.getState().begin();
    session.getState().begin();
    expect(value().loading).toBe(true);
    await expect.poll(() => value().loading).toBe(false);
    expect(value()).toMatchObject({ user: null, blockInfo: "Учётная запись ЗАБЛОКИРОВАНА." });
    expect(account.getMe).toHaveBeenCalledTimes(1);
  });
});

describe("a sign-in", () => {
  test("that is refused fails and loads nothing", async () => {
    const { account, value } = aSession();
    account.login.mockRejectedValue(aRefusal(400, "OTP_REQUIRED"));
    await expect(value().login("a@velmora.test", "secret")).rejects.toThrow("refused");
    expect(account.getMe).not.toHaveBeenCalled();
  });

  test("goes on to the account as soon as the service shows it", async () => {
    const { account, value, pass } = aSession();
    account.getMe.mockRejectedValue(noAnswer);
    await value().login("a@velmora.test", "secret");
    expect(value()).toMatchObject({ user: null, loading: true, serviceSilent: true });
    account.getMe.mockResolvedValue(aUser());
    await pass(1000);
    expect(value()).toMatchObject({ user: aUser(), loading: false });
  });
});

describe("signing out", () => {
  const KEYS = [
    "preferredTagLocal",
    "homeStatusMood",
    "homeStatusMoodCustomLabel",
    "homeStatusMoodCustomEmoji",
  ];

  test("leaves nothing of the account behind, even when the service doesn't hear of it", async () => {
    const { account, value, emptyRequestCaches } = await aSignedInSession();
    KEYS.forEach((key) => localStorage.setItem(key, "cry"));
    account.logout.mockReturnValue(new Promise(() => {}));
    await value().logout();
    expect(value().user).toBeNull();
    expect(emptyRequestCaches).toHaveBeenCalledTimes(1);
    expect(KEYS.map((key) => localStorage.getItem(key))).toEqual([null, null, null, null]);
  });

  test("that the service hasn't heard of holds, whoever asks for the account afterwards", async () => {
    const { account, value, pass } = await aSignedInSession();
    account.logout.mockRejectedValue(noAnswer);
    await value().logout();
    account.getMe.mockRejectedValueOnce(noAnswer);
    await value().refreshUser();
    await pass(10_000);
    expect(value().user).toBeNull();
  });

  test("after a block keeps its reason, and leaves the other tabs the time to hear theirs", async () => {
    const { account, session, value } = await aSignedInSession();
    account.logout.mockReturnValue(new Promise(() => {}));
    session.getState().leaveBlocked("Причина: спам");
    expect(account.logout).toHaveBeenCalledTimes(1);
    expect(localStorage.getItem("signOutWished")).toBeNull();
    session.getState().endVisit();
    expect(value()).toMatchObject({ user: null, blockInfo: "Причина: спам" });
  });

  test("that the service doesn't hear of is repeated at each visit, before anybody asks", async () => {
    const visit = async (answer: () => Promise<void>) => {
      const { session, account, value, pass } = aSession();
      account.getMe.mockResolvedValue(aUser());
      account.logout.mockImplementation(answer);
      session.getState().begin();
      await pass(60_000);
      expect(value().loading).toBe(false);
      return { told: account.logout.mock.calls.length, user: value().user };
    };
    const { account, value } = await aSignedInSession();
    account.logout.mockRejectedValue(noAnswer);
    await value().logout();
    for (const status of [503, 429, 401]) {
      const answer = () => Promise.reject(aRefusal(status));
      expect(await visit(answer), `after ${status}`).toEqual({ told: 1, user: null });
    }
    expect(await visit(async () => {})).toEqual({ told: 0, user: aUser() });
  });

  test("is overtaken by a new sign-in, but not by a refused one", async () => {
    const { account, value } = await aSignedInSession();
    const signals: (AbortSignal | undefined)[] = [];
    account.logout.mockImplementation((signal) => {
      signals.push(signal);
      return new Promise(() => {});
    });
    await value().logout();
    account.login.mockRejectedValueOnce(aRefusal(400));
    await expect(value().login("a@velmora.test", "wrong")).rejects.toThrow("refused");
    expect(signals.map((signal) => signal?.aborted)).toEqual([true, false]);

    await value().login("a@velmora.test", "secret");
    expect(signals.map((signal) => signal?.aborted)).toEqual([true, true]);
    const next = aSession();
    next.account.getMe.mockResolvedValue(aUser());
    next.session.getState().begin();
    await next.pass(0);
    expect(next.value().user).toEqual(aUser());
  });

  test("makes late replies pointless, for nobody and for the next user", async () => {
    const { session, account, value } = await aSignedInSession();
    const load = later<AuthUser>();
    const status = later<{ status: "dnd" }>();
    account.getMe.mockReturnValueOnce(load.reply);
    account.updateStatus.mockReturnValueOnce(status.reply);
    const late = [value().refreshUser(), value().setStatus("dnd")];
    session.getState().endVisit();
    load.arrive(aUser());
    await late[0];
    expect(value().user).toBeNull();

    account.getMe.mockResolvedValueOnce(aUser({ id: 8, username: "Новая" }));
    await value().login("b@velmora.test", "secret");
    status.arrive({ status: "dnd" });
    await Promise.all(late);
    expect(value().user).toMatchObject({ id: 8, username: "Новая", status: "online" });
  });

  test("by another tab that signs in as somebody else changes the account whole", async () => {
    const { account, value, emptyRequestCaches } = await aSignedInSession();
    localStorage.setItem("preferredTagLocal", "OLD");
    account.getMe.mockResolvedValue(aUser({ id: 8 }));
    await value().refreshUser();
    expect(value().user).toEqual(aUser({ id: 8 }));
    expect(emptyRequestCaches).toHaveBeenCalledTimes(1);
    expect(account.updateProfile).not.toHaveBeenCalled();
  });
});

describe("the user's record", () => {
  test("shows a new status at once and the old one again after a refusal", async () => {
    const { account, value } = await aSignedInSession();
    const answer = later<never>();
    account.updateStatus.mockReturnValue(answer.reply);
    const change = value().setStatus("dnd");
    expect(value().user?.status).toBe("dnd");
    answer.fail(noAnswer);
    await expect(change).rejects.toBe(noAnswer);
    expect(value().user?.status).toBe("online");
  });

  test("shows the status chosen last, which goes out after the one before", async () => {
    const { account, value } = await aSignedInSession();
    const answer = later<{ status: "idle" }>();
    account.updateStatus.mockReturnValueOnce(answer.reply);
    const changes = [
      value().setStatus("idle"),
      value().setStatus("online"),
      value().setStatus("dnd"),
    ];
    value().hearStatus("idle");
    expect(value().user?.status).toBe("dnd");
    const sent = () => account.updateStatus.mock.calls.map(([status]) => status);
    expect(sent()).toEqual(["idle"]);
    answer.arrive({ status: "idle" });
    await Promise.all(changes);
    expect(sent()).toEqual(["idle", "dnd"]);
    expect(value().user?.status).toBe("dnd");

    const late = later<{ status: "online" }>();
    account.updateStatus.mockReturnValueOnce(late.reply);
    const choice = value().setStatus("online");
    value().hearStatus("online");
    value().hearStatus("offline");
    late.arrive({ status: "online" });
    await choice;
    expect(value().user?.status, "chosen on another device since").toBe("offline");
  });

  test("sends the status chosen last also without an answer to the one before, at once when the page goes", async () => {
    const { account, value, pass } = await aSignedInSession();
    account.updateStatus.mockReturnValue(new Promise(() => {}));
    const sent = () => account.updateStatus.mock.calls.map(([status, by]) => [status, by?.aborted]);
    void value().setStatus("idle");
    void value().setStatus("dnd");
    await pass(2999);
    expect(sent()).toEqual([["idle", false]]);
    await pass(1);
    expect(sent(), "the one before is taken back").toEqual([
      ["idle", true],
      ["dnd", false],
    ]);
    void value().setStatus("offline");
    window.dispatchEvent(new Event("pagehide"));
    await pass(0);
    expect(sent().at(-1)).toEqual(["offline", false]);
  });

  test("has the status that the service has when all that was chosen since is refused", async () => {
    const { account, value } = await aSignedInSession();
    account.updateStatus.mockRejectedValue(noAnswer);
    const choose = () => Promise.allSettled([value().setStatus("dnd"), value().setStatus("idle")]);
    await choose();
    expect(value().user?.status).toBe("online");
    account.updateStatus.mockResolvedValueOnce({ status: "dnd" });
    await choose();
    expect(value().user?.status).toBe("dnd");
  });

  test("keeps what changed while a load was on its way", async () => {
    const { session, account, value } = await aSignedInSession();
    const load = later<AuthUser>();
    account.getMe.mockReturnValue(load.reply);
    const loading = value().refreshUser();
    session.getState().mergeUser({ walletBalance: 900 });
    load.arrive(aUser({ username: "Ирина" }));
    await loading;
    expect(value().user).toMatchObject({ username: "Ирина", walletBalance: 900 });

    account.updateStatus.mockReturnValue(new Promise(() => {}));
    void value().setStatus("dnd");
    await value().refreshUser();
    expect(value().user?.status, "the choice on its way").toBe("dnd");
  });

  test("shows with each answer, also while more has been asked for, and is the last one", async () => {
    const { account, value } = await aSignedInSession();
    const loads = [later<AuthUser>(), later<AuthUser>()];
    for (const { reply } of loads) account.getMe.mockReturnValueOnce(reply);
    // The purse, the Coins and the purchase itself all ask.
    for (let count = 0; count < 3; count += 1) void value().refreshUser();
    for (const [place, walletBalance] of [500, 800].entries()) {
      loads[place]!.arrive(aUser({ walletBalance }));
      await settled();
      expect(value().user?.walletBalance).toBe(walletBalance);
    }
  });

  test("keeps a chosen tag until the service has answered, and sends no other again", async () => {
    const stored = () => localStorage.getItem("preferredTagLocal");
    const { account, value } = await aSignedInSession();
    account.updateProfile.mockRejectedValueOnce(noAnswer);
    await expect(value().updateProfile({ preferredTag: " vlm " })).rejects.toBe(noAnswer);
    expect(stored()).toBe("VLM");

    account.updateProfile.mockResolvedValueOnce({ preferredTagColor: "#ff0000" });
    await value().refreshUser();
    expect(value().user?.preferredTag).toBe("VLM");
    expect(account.updateProfile).toHaveBeenLastCalledWith({ preferredTag: "VLM" });
    await expect.poll(() => value().user?.preferredTagColor).toBe("#ff0000");
    expect(stored()).toBeNull();

    // Taken off on another device.
    account.updateProfile.mockClear();
    account.getMe.mockResolvedValue(aUser());
    await value().refreshUser();
    expect(account.updateProfile).not.toHaveBeenCalled();
    account.updateProfile.mockRejectedValue(aRefusal(400));
    await expect(value().updateProfile({ preferredTag: "SAD" })).rejects.toThrow("refused");
    expect(stored()).toBeNull();
  });

  test.each([{}, null])("has what was chosen also after the bare answer %j", async (answer) => {
    const { account, value } = await aSignedInSession();
    account.updateProfile.mockResolvedValue(answer as object);
    await value().updateProfile({ twoFactorMode: "ip_change", lastSeenVisibility: "date" });
    expect(value().user).toMatchObject({ twoFactorMode: "ip_change", lastSeenVisibility: "date" });
  });

  test("has a number for an id, also where the service writes it as text", async () => {
    const asText = { id: "7" } as unknown as Partial<AuthUser>;
    const { account, value } = await aSignedInSession(asText);
    account.updateProfile.mockResolvedValue(asText);
    expect(value().user?.id).toBe(7);
    await value().updateProfile({ username: "Ирина" });
    await value().refreshUser();
    expect(value().user?.id).toBe(7);
  });

  test.each([
    [{ homeStatusMood: "cry" }, { id: "cry", emoji: "😢", label: "Пойду поплачу" }],
    [{ homeStatusMood: "custom" }, { id: "custom", emoji: "🙂", label: "" }],
    [{ homeStatusMoodCustomLabel: "Сплю" }, null],
    [{ homeStatusMood: "sleepy" }, null],
  ])("gets back the mood stored as %j", async (stored, mood) => {
    Object.entries(stored).forEach(([key, text]) => localStorage.setItem(key, text));
    const { account, value } = aSession();
    account.getMe.mockResolvedValue(aUser({ mood: null }));
    account.updateProfile.mockImplementation(async (changes) => ({ ...changes }));
    await value().refreshUser();
    expect(value().user?.mood).toEqual(mood);
  });

  test("that waits for the lost mood says so, and does without it in the end", async () => {
    localStorage.setItem("homeStatusMood", "cry");
    const { session, account, value, pass } = aSession();
    const mood = later<object>();
    account.getMe.mockResolvedValue(aUser({ mood: null }));
    account.updateProfile.mockReturnValue(mood.reply);
    session.getState().begin();
    await pass(8000);
    expect(value()).toMatchObject({ loading: true, serviceSilent: true });
    mood.fail(noAnswer);
    await pass(0);
    expect(value()).toMatchObject({ user: { mood: null }, loading: false, serviceSilent: false });
  });
});
