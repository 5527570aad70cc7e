/*
 * Checks the composer from outside: tests call its actions, let events arrive or time pass, and
 * compare its state, the events sent through the gateway and the requests made to the service.
 * Composers come from aComposer, which starts connected in channel 5, and time moves only when a
 * test passes it. A look with sentSince empties the list of sent events, so an expectation covers
 * what went out since the previous look. Uploads that must stay unfinished are promises whose
 * resolve function the test keeps.
 */
import { beforeEach, describe, expect, test, vi } from "vitest";
import { fakeService, refused } from "../../core/api/fakeService.testing";
import type { FakeService } from "../../core/api/fakeService.testing";
import { settled } from "../../core/aClock.testing";
import type { PendingFile } from "../chatKind";
import { aMessage } from "../aMessage.testing";
import { aComposer } from "./aComposer.testing";

const aFile = (name: string): File => new File(["x"], name);
const uploaded = (name: string) => ({
  fileUrl: `/uploads/${name}`,
  originalName: name,
  fileSize: 1,
});

let service: FakeService;
// Browser storage outlives a composer, so it is emptied lest one test find what another has left.
// The service is made anew as well, because tests replace its answers and count its requests.
beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
  service = fakeService({
    "POST /messages/attachments/5": uploaded("a.png"),
    "POST /messages/attachments/6": uploaded("b.png"),
    "GET /messages/history/5": { items: [], nextCursor: null, hasMore: false },
  });
});

test("typing is announced while it goes on, and ends after a pause, with the text, or where it began", () => {
  const { composer, sentSince, pass, open, disconnect, connect } = aComposer();
  const isTyping = { channelId: 5, isTyping: true };
  // The text is set at 0, 1, 2 and 3 seconds and the clock stops at 4. An announcement every 1.5
  // seconds fits in three times, at 0, 1.5 and 3. The end comes by 4.2 seconds, so the pause it
  // waits for is longer than 1 second and no longer than 1.2 after the last change.
  for (const text of ["п", "пр", "при", "прив"]) {
    composer().setText(text);
    pass(1000);
  }
  expect(sentSince("channel.typing"), "every second and a half").toEqual(Array(3).fill(isTyping));
  pass(200);
  expect(sentSince("channel.typing")).toEqual([{ channelId: 5, isTyping: false }]);

  // A text of spaces counts as none and ends the typing. The last letter begins it again, and
  // opening channel 9 ends it: the event still names channel 5, where it began, and the two
  // seconds after that add nothing.
  composer().setText("п");
  composer().setText(" ");
  composer().setText("п");
  open(9);
  pass(2000);
  expect(sentSince("channel.typing")).toEqual(
    [true, false, true, false].map((isTyping) => ({ channelId: 5, isTyping })),
  );

  // Typing without a connection isn't saved up. By the time the line is back the pause is over,
  // and the others hear nothing of it.
  disconnect();
  composer().setText("пр");
  pass(2000);
  connect();
  expect(sentSince("channel.typing")).toEqual([]);
});

describe("a message", () => {
  test("takes text, answer, file and sticker along, and empties the field", async () => {
    const { composer, sentSince, scrollToBottom } = aComposer();
    // Spaces alone are neither sent nor cleared away.
    composer().setText("  ");
    composer().send();
    expect(sentSince("message.send")).toEqual([]);
    expect(composer().text).toBe("  ");

    composer().setText(" Смотри ");
    composer().startReply(aMessage({ id: 3 }));
    // Two files are chosen where one is the limit: a single request is made, and the first file is
    // the one that goes along.
    await composer().attach([aFile("a.png"), aFile("b.png")]);
    expect(service.asked).toHaveLength(1);
    composer().openPickerTab("stickers");
    // Choosing a sticker sends at once and takes the trimmed text, the file and the answer into
    // the same message.
    composer().selectSticker({ id: 8, url: "/s.png" });
    expect(sentSince("message.send")).toEqual([
      { channelId: 5, content: "Смотри", fileUrl: "/uploads/a.png", stickerId: 8, replyToId: 3 },
    ]);
    expect(scrollToBottom).toHaveBeenCalledOnce();
    expect(composer()).toMatchObject({
      text: "",
      replyTo: null,
      pendingFiles: [],
      pickerTab: null,
    });

    // A suggested sticker stands in for the text that called it up, so the content goes out empty,
    // unlike with a sticker from the picker.
    composer().setText("🌙");
    composer().selectSuggestedSticker({ id: 8, url: "/s.png" });
    expect(sentSince("message.send")).toEqual([{ channelId: 5, content: "", stickerId: 8 }]);
    expect(composer().text).toBe("");
  });

  test("answers what is still there, as it is now", () => {
    const { composer, receive, sentSince } = aComposer();
    composer().startReply(aMessage({ id: 3, content: "было" }));
    receive("channel:5:message.edit", aMessage({ id: 3, content: "стало" }));
    // The deletion of message 4 must not touch an answer to 3. In the same way, clearing channel 6
    // below leaves the answer alone, and clearing the open channel 5 drops it.
    receive("channel:5:message.delete", aMessage({ id: 4 }));
    expect(composer().replyTo).toMatchObject({ id: 3, content: "стало" });
    receive("channel:5:message.delete", aMessage({ id: 3 }));
    expect(composer().replyTo).toBeNull();
    composer().startReply(aMessage({ id: 4 }));
    receive("guild.channel.cleared", { guildId: 7, channelId: 6 });
    expect(composer().replyTo).toMatchObject({ id: 4 });
    receive("guild.channel.cleared", { guildId: 7, channelId: 5 });
    expect(composer().replyTo).toBeNull();
    composer().setText("Да");
    composer().send();
    expect(sentSince("message.send")).toEqual([{ channelId: 5, content: "Да" }]);
  });

  test("goes nowhere without the right to write", async () => {
    const { composer, rights, sentSince } = aComposer();
    composer().togglePicker();
    // Losing the right closes an open picker at once. The text can still be set and survives the
    // vain attempt to send, while attaching and recording stop before the service is asked.
    rights.setState({ canWrite: false });
    expect(composer().pickerTab).toBeNull();
    composer().setText("Привет");
    composer().send();
    composer().togglePicker();
    await composer().attach([aFile("a.png")]);
    await composer().startRecording();
    expect(composer()).toMatchObject({ text: "Привет", pickerTab: null, recording: false });
    expect(service.asked).toEqual([]);
    expect(sentSince("message.send")).toEqual([]);
  });

  test("comes after the word that its writer types no more", () => {
    const { composer, allSent } = aComposer();
    composer().setText("Привет");
    composer().send();
    // The first event begins the typing, the second ends it, and then the message goes. In the
    // other order readers would see its author typing on after it has arrived.
    expect(allSent().map(([event]) => event)).toEqual([
      "channel.typing",
      "channel.typing",
      "message.send",
    ]);
  });

  test("being written stays in its place, also while another page is open", async () => {
    const { composer, open, openPage, sentSince } = aComposer();
    composer().setText("Привет, Бо");
    await composer().attach([aFile("a.png")]);
    // Each channel has a draft of its own: 6 opens empty, and what is written and sent there
    // leaves the draft of 5 as it was. Closing the page doesn't lose that draft either, since the
    // second page finds text and file again.
    open(6);
    expect(composer()).toMatchObject({ text: "", pendingFiles: [] });
    composer().addEmoji("🌙");
    composer().send();
    composer().close();

    const later = openPage();
    expect(later.composer()).toMatchObject({
      text: "Привет, Бо",
      pendingFiles: [{ name: "a.png" }],
    });
    later.composer().send();
    // Going away and back shows that sending has cleared the kept draft too, not just the field on
    // screen.
    later.open(6);
    later.open(5);
    expect(later.composer()).toMatchObject({ text: "", pendingFiles: [] });
    expect(sentSince("message.send")).toEqual([
      { channelId: 6, content: "🌙" },
      { channelId: 5, content: "Привет, Бо", fileUrl: "/uploads/a.png" },
    ]);
  });

  test("that was refused can be taken back, before what is written since", async () => {
    const { composer, outbox } = aComposer();
    await composer().attach([aFile("a.png")]);
    composer().startReply(aMessage({ id: 3 }));
    composer().setText("раз");
    composer().send();
    composer().setText("два");
    // No answer to the message has come here, so the outbox still holds it. Taken back, its text
    // goes before the newer one on a line of its own, its answer and file return, and the letter
    // leaves the outbox.
    composer().takeBack(outbox().letters[0]!);
    expect(composer()).toMatchObject({
      text: "раз\nдва",
      replyTo: { id: 3 },
      pendingFiles: [{ name: "a.png" }],
    });
    expect(outbox().letters).toEqual([]);

    composer().send();
    // The new file fills the only room there is. Taking the letter back now would push one of the
    // two files out, so nothing changes and the letter stays in the outbox.
    await composer().attach([aFile("a.png")]);
    composer().takeBack(outbox().letters[0]!);
    expect(outbox().letters, "until there is room for its file").toHaveLength(1);
    expect(composer()).toMatchObject({ text: "", pendingFiles: [{ name: "a.png" }] });
  });
});

describe("a file", () => {
  test("waits in the channel it was chosen in", async () => {
    let answer = (_reply: unknown): void => {};
    service.answers["POST /messages/attachments/5"] = () =>
      new Promise((resolve) => (answer = resolve));
    const { composer, open, sentSince } = aComposer();
    const attached = composer().attach([aFile("a.png")]);
    expect(composer().uploading).toHaveLength(1);
    open(6);
    expect(composer().uploading).toEqual([]);
    // The request must have reached the service first: until then answer is still the empty
    // function, and calling it would leave the upload hanging.
    await settled();
    answer(uploaded("a.png"));
    await attached;
    // The upload for channel 5 has ended while 6 is open. The message sent in 6 goes without the
    // file, which waits in 5.
    composer().setText("Привет");
    composer().send();
    expect(sentSince("message.send")).toEqual([{ channelId: 6, content: "Привет" }]);
    open(5);
    expect(composer().pendingFiles).toMatchObject([{ name: "a.png" }]);
  });

  test("can be taken back on its way", async () => {
    let answer = (_reply: unknown): void => {};
    service.answers["POST /messages/attachments/5"] = () =>
      new Promise((resolve) => (answer = resolve));
    const { composer } = aComposer();
    const attached = composer().attach([aFile("a.png")]);
    await settled();
    // Cancelling removes the upload at once and isn't reported as an error. The service's late
    // answer must then not bring the file back.
    composer().uploading[0]!.cancel();
    expect(composer()).toMatchObject({ uploading: [], uploadError: null });
    answer(uploaded("a.png"));
    await attached;
    expect(composer()).toMatchObject({ pendingFiles: [], uploading: [] });
  });

  test("shows that it is on its way until it is there, whatever else has come or failed", async () => {
    // Keyed by the first five characters, because the name of a voice file contains a number that
    // varies: "voice-1.ogg" gives "voice", and "a.png" is five characters already.
    const answers: Record<string, (file: PendingFile | null) => void> = {};
    const upload = (_id: number, { name }: File): Promise<PendingFile | null> =>
      new Promise((resolve) => (answers[name.slice(0, 5)] = resolve));
    vi.stubGlobal("MediaRecorder", { isTypeSupported: () => false });
    vi.stubGlobal("navigator", { mediaDevices: {} });
    const { composer } = aComposer({}, { upload });
    const labels = () => composer().uploading.map(({ label }) => label);
    await composer().startRecording();
    const attached = composer().attach([aFile("a.png")]);
    composer().stopRecording();
    await settled();
    const photo = "Загружаем вложение...";
    expect(labels()).toEqual([photo, "Загружаем голосовое сообщение..."]);
    // Null means the upload has failed. The voice message leaves the list with an error while the
    // photo's entry stays, and the photo's later success doesn't wipe that error out.
    answers["voice"]!(null);
    await settled();
    expect(labels()).toEqual([photo]);
    answers["a.png"]!({ key: "a", name: "a.png" });
    await attached;
    expect(composer()).toMatchObject({
      uploading: [],
      pendingFiles: [{ key: "a" }],
      uploadError: "Не удалось отправить голосовое сообщение.",
    });
  });

  // The service's own words are shown if it gives some. A refusal without words, and a reply that
  // describes no file, both lead to the general text.
  test.each([
    [refused(413, "Файл слишком большой."), "Файл слишком большой."],
    [refused(500, ""), "Не удалось загрузить файл."],
    [{}, "Не удалось загрузить файл."],
  ])("that isn't taken tells why", async (answer, uploadError) => {
    service.answers["POST /messages/attachments/5"] = answer;
    const { composer } = aComposer();
    await composer().attach([aFile("a.png")]);
    expect(composer()).toMatchObject({ uploadError, uploading: [], pendingFiles: [] });
  });

  test("may be one of several: all or none are taken, and a sticker leaves them to the next message", async () => {
    const upload = vi.fn<(id: number, file: File) => Promise<PendingFile | null>>(
      async (_, { name }) => (name === "плохой" ? null : { key: name, name }),
    );
    const { composer, sentSince } = aComposer({}, { max: 3, stayWithSticker: true, upload });
    const names = () =>
      composer()
        .pendingFiles.map(({ name }) => name)
        .join(" ");
    await composer().attach(["a", "b"].map(aFile));
    // One bad file spoils its whole batch: c was uploaded but isn't kept, and d isn't tried any
    // more. That makes four uploads with a and b from before, and the earlier two stay.
    await composer().attach(["c", "плохой", "d"].map(aFile));
    expect(names()).toBe("a b");
    expect(composer().uploadError).toBe("Не удалось загрузить файл.");
    expect(upload).toHaveBeenCalledTimes(4);
    // Two more on top of a and b would make four where three are allowed, so the oldest, a, gives
    // way.
    await composer().attach(["e", "f"].map(aFile));
    expect(names()).toBe("b e f");
    composer().removeFile("e");

    // With stayWithSticker the sticker goes alone and b and f remain. The send after it has no
    // text, yet the files are enough for a message.
    composer().selectSticker({ id: 8, url: "/s.png" });
    expect(sentSince("message.send")).toEqual([{ channelId: 5, content: "", stickerId: 8 }]);
    expect(names()).toBe("b f");
    composer().send();
    expect(sentSince("message.send")).toHaveLength(1);
    expect(names()).toBe("");
  });

  test("is taken from the clipboard when it is a picture", async () => {
    const { composer } = aComposer();
    const clipboard = (kind: string, type: string) =>
      ({ items: [{ kind, type, getAsFile: () => aFile("a.png") }] }) as unknown as DataTransfer;
    // The result tells the field whether the paste was taken. On false the browser goes on with
    // its own, so text is still pasted as usual. The last picture gets false because the one
    // before it is still being uploaded.
    expect(composer().paste(clipboard("string", "text/plain"))).toBe(false);
    expect(composer().paste(clipboard("file", "application/pdf"))).toBe(false);
    expect(composer().paste(clipboard("file", "image/png"))).toBe(true);
    expect(composer().paste(clipboard("file", "image/png")), "one at a time").toBe(false);
    await vi.waitFor(() => expect(composer().pendingFiles).toHaveLength(1));
  });
});

describe("a voice message", () => {
  beforeEach(() => {
    vi.stubGlobal("MediaRecorder", { isTypeSupported: () => false });
    vi.stubGlobal("navigator", { mediaDevices: {} });
  });

  test("goes to the channel where it began, and answers what the bar shows when it ends", async () => {
    const { composer, open, pass, track, sentSince } = aComposer();
    composer().setText("Текст остаётся");
    composer().startReply(aMessage({ id: 3 }));
    await composer().startRecording();
    // Seconds are counted whole: 5.6 of them show as 5.
    pass(5600);
    expect(composer()).toMatchObject({ recording: true, recordingSeconds: 5 });
    // The answer is changed during the recording, and the message carries 4, not 3: it is read
    // when the recording stops. The place is settled by then too, so opening 6 right after doesn't
    // divert the message.
    composer().startReply(aMessage({ id: 4 }));
    composer().stopRecording();
    open(6);
    await vi.waitFor(() =>
      expect(sentSince("message.send")).toEqual([
        { channelId: 5, content: "", fileUrl: "/uploads/a.png", replyToId: 4 },
      ]),
    );
    // Four Cyrillic letters take two bytes each in UTF-8, so the recorded "звук" is 8 bytes long.
    expect(service.bodies[0]).toMatchObject([["file", { name: /^voice-\d+\.ogg$/, size: 8 }]]);
    expect(track.stop).toHaveBeenCalled();
    open(5);
    expect(composer()).toMatchObject({ text: "Текст остаётся", recordingSeconds: 0 });
  });

  test("ends after a minute, but not for those who pay", async () => {
    const free = aComposer();
    await free.composer().startRecording();
    // At the full minute the recording ends by itself and gives the reason. What was recorded
    // until then isn't lost: it goes out as a message.
    free.pass(60_000);
    expect(free.composer()).toMatchObject({
      recording: false,
      recordingError: "Лимит 1 минута. Для Premium/PRO без ограничений.",
    });
    await vi.waitFor(() => expect(free.sentSince("message.send")).toHaveLength(1));

    const paid = aComposer({ subscriptionPro: true });
    await paid.composer().startRecording();
    paid.pass(90_000);
    expect(paid.composer()).toMatchObject({ recording: true, recordingSeconds: 90 });
  });

  test("is dropped, and the microphone given back, when the user cancels or leaves", async () => {
    const { composer, open, media, track, recorders } = aComposer();
    await composer().startRecording();
    composer().cancelRecording();
    expect(track.stop).toHaveBeenCalled();
    await composer().startRecording();
    // Forgets the stop from the cancelled recording, so that the next check can be met only by
    // leaving the channel.
    track.stop.mockClear();
    open(6);
    expect(track.stop).toHaveBeenCalled();
    await settled();

    let grant = (_stream: MediaStream): void => {};
    // The microphone is asked for but not yet granted. A second start in that time does nothing,
    // and the page closes before the grant arrives. The stream that comes too late must be
    // stopped, once, and gets no recorder: the two counted below belong to the recordings before.
    media.openMicrophone.mockReturnValueOnce(new Promise((resolve) => (grant = resolve)));
    track.stop.mockClear();
    const asking = composer().startRecording();
    await composer().startRecording();
    composer().close();
    grant({ getTracks: () => [track] } as unknown as MediaStream);
    await asking;
    await settled();
    expect(track.stop).toHaveBeenCalledOnce();
    expect(recorders).toHaveLength(2);
    expect(composer().recording).toBe(false);
    expect(service.asked).toEqual([]);
  });

  test.each([
    ["NotAllowedError", "Доступ к микрофону запрещен."],
    ["NotFoundError", "Микрофон не найден."],
    ["AbortError", "Не удалось запустить запись."],
  ])("that can't begin for a %s says so", async (name, recordingError) => {
    const { composer, media } = aComposer();
    media.openMicrophone.mockRejectedValueOnce(new DOMException("", name));
    await composer().startRecording();
    expect(composer()).toMatchObject({ recording: false, recordingError });
    // The refusal was for one call only, so this attempt succeeds and clears the earlier error.
    await composer().startRecording();
    expect(composer()).toMatchObject({ recording: true, recordingError: null });
  });

  describe("recorded over a lost line", () => {
    /** It has been tried once, and the page goes on with it. */
    async function aRecording({ isNoticed }: { isNoticed: boolean }) {
      const opened = aComposer();
      const { composer, disconnect } = opened;
      if (isNoticed) disconnect();
      const offline = () => Promise.reject(new Error("offline"));
      // Two ways for a line to fail: the gateway already knows and the service answers 502, or the
      // gateway still believes itself connected while the request itself breaks. After either, the
      // recording stays in the list of uploads without an error.
      service.answers["POST /messages/attachments/5"] = isNoticed ? refused(502, "") : offline;
      await composer().startRecording();
      composer().stopRecording();
      await vi.waitFor(() => expect(service.asked).toHaveLength(1));
      await settled();
      expect(composer()).toMatchObject({ uploading: [{}], uploadError: null });
      return opened;
    }

    test("goes out with the next connection", async () => {
      const { connect, sentSince } = await aRecording({ isNoticed: true });
      service.answers["POST /messages/attachments/5"] = uploaded("a.png");
      connect();
      await vi.waitFor(() =>
        expect(sentSince("message.send")).toMatchObject([{ fileUrl: "/uploads/a.png" }]),
      );
    });

    test("waits also before the connection has noticed, but not for ever", async () => {
      const { composer, disconnect, connect, passSettling, sentSince } = await aRecording({
        isNoticed: false,
      });
      // Five minutes without a connection don't use up the waiting time, or the error would show
      // before the reconnect. With the line back and the service still failing, the upload is kept
      // for 30 more seconds, and 70 seconds after the reconnect it has been given up.
      await passSettling(30_000);
      disconnect();
      await passSettling(300_000);
      expect(composer().uploadError).toBeNull();
      connect();
      await passSettling(30_000);
      expect(composer().uploading).toHaveLength(1);
      await passSettling(40_000);
      expect(composer().uploadError).toBe("Не удалось отправить голосовое сообщение.");
      expect(sentSince("message.send")).toEqual([]);
    });
  });

  test("without sound, or not taken by the service, is not sent", async () => {
    const { composer, hear, sentSince } = aComposer();
    // An empty recording fails before any upload, so it shows as a recording error. The second one
    // has sound and is refused by the service with a 500, which makes it an upload error, and the
    // answer to 3 stays in the bar for another try.
    hear("");
    await composer().startRecording();
    composer().stopRecording();
    await settled();
    expect(composer().recordingError).toBe("Не удалось записать аудио.");

    hear("звук");
    service.answers["POST /messages/attachments/5"] = refused(500, "");
    composer().startReply(aMessage({ id: 3 }));
    await composer().startRecording();
    composer().stopRecording();
    await vi.waitFor(() =>
      expect(composer().uploadError).toBe("Не удалось отправить голосовое сообщение."),
    );
    expect(composer().replyTo?.id).toBe(3);
    expect(sentSince("message.send")).toEqual([]);
  });
});

describe("new words for a message", () => {
  function anEditor() {
    const opened = aComposer();
    const { composer, outbox, sentSince } = opened;
    return {
      ...opened,
      edit: (id: number, text: string): void => {
        composer().startEditing(aMessage({ id, content: "было" }));
        composer().setEditingValue(text);
        composer().saveEditing();
      },
      sentTexts: () =>
        sentSince("message.edit").map((payload) => (payload as { content: string }).content),
      // The texts that wait for their writer's decision; corrections still under way are left out.
      back: () =>
        outbox()
          .corrections.filter(({ state }) => state === "refused")
          .map(({ content }) => content),
    };
  }

  test("come back when they are refused or lost, and go out again only by hand", () => {
    const { edit, back, sentTexts, receive, pass, disconnect, connect, ...rest } = anEditor();
    const { composer, outbox } = rest;
    // Both edits go out, but the room confirms just the one to 3. After ten seconds without word
    // the one to 2 counts as refused.
    edit(2, "нельзя");
    edit(3, "можно");
    receive("channel:5:message.edit", aMessage({ id: 3, content: "можно" }));
    pass(10_000);
    expect(back()).toEqual(["нельзя"]);

    edit(4, "пропало");
    edit(5, "дошло");
    // The edits to 4 and 5 are under way when the line breaks, so their fate is open and they
    // aren't given back yet. The one to 6 is made without a connection and comes back at once.
    disconnect();
    edit(6, "без связи");
    expect(back()).toEqual(["нельзя", "без связи"]);
    pass(600_000);
    // Looked at only to empty the list, so that the later check sees whether anything is sent
    // again by itself.
    sentTexts();
    connect();
    // The messages as they now stand decide the open cases. Message 5 has the wanted text, so its
    // edit arrived; 4 has another one, so "пропало" is given back.
    outbox().compare({ key: "channel:5", room: "channel:5" }, [
      aMessage({ id: 4, content: "от другого" }),
      aMessage({ id: 5, content: "дошло" }),
    ]);
    pass(10_000);
    expect(back().toSorted()).toEqual(["без связи", "нельзя", "пропало"]);
    expect(sentTexts()).toEqual([]);

    outbox().openCorrection(outbox().corrections.find(({ messageId }) => messageId === 4)!);
    expect(composer()).toMatchObject({ editingMessageId: 4, editingValue: "пропало" });
    composer().saveEditing();
    expect(sentTexts()).toEqual(["пропало"]);
  });

  test("wait in their place while their writer is elsewhere", () => {
    const { composer, open, openPage, back } = anEditor();
    composer().startEditing(aMessage({ id: 3, content: "было" }));
    composer().setEditingValue("ста");
    open(6);
    expect(composer().editingMessageId).toBeNull();
    composer().close();
    const later = openPage();
    expect(later.composer()).toMatchObject({ editingMessageId: 3, editingValue: "ста" });
    // Beginning with message 4 moves the unsaved words for 3 to the corrections instead of
    // dropping them. Returning to 3 takes them from there into the editor, and the list is empty
    // again.
    later.composer().startEditing(aMessage({ id: 4 }));
    expect(back(), "another one under edit doesn't cost them either").toEqual(["ста"]);
    later.composer().startEditing(aMessage({ id: 3, content: "было" }));
    expect(later.composer().editingValue).toBe("ста");
    expect(back()).toEqual([]);
  });

  test("are laid on top of what others have made of it, and nothing goes out for nothing", () => {
    const { composer, receive, sentTexts } = anEditor();
    composer().startEditing(aMessage({ id: 3, content: "было" }));
    // Nothing has been typed yet, so the editor follows the other person's change. Saving then
    // finds no difference from the message: it closes the editor and sends nothing.
    receive("channel:5:message.edit", aMessage({ id: 3, content: "стало" }));
    expect(composer().editingValue).toBe("стало");
    composer().saveEditing();
    expect([composer().editingMessageId, ...sentTexts()]).toEqual([null]);
  });

  test("leave what only others have changed also when they come back", () => {
    const { composer, outbox, disconnect, connect, receive } = anEditor();
    // What the message was when the edit began. Compared with it, the user has changed only the
    // title and someone else only the content, so the reopened correction joins the two: "стало"
    // from the user, "текст с правкой" from the message.
    const was = { content: "текст", title: "было" };
    const post = { messageId: 3, room: "channel:5", place: "channel:5" };
    outbox().openCorrection({ ...post, was, ...was });
    composer().setEditingTitle("стало");
    disconnect();
    composer().saveEditing();
    connect();
    const changed = { ...aMessage({ id: 3, content: "текст с правкой" }), title: "было" };
    receive("channel:5:message.edit", changed);
    outbox().openCorrection(outbox().corrections[0]!);
    expect(composer()).toMatchObject({ editingTitle: "стало", editingValue: "текст с правкой" });
  });
});

test("an edit is saved with a text, and ends with its message", () => {
  const { composer, receive, sentSince } = aComposer();
  composer().startEditing(aMessage({ id: 3, content: "было" }));
  expect(composer().editingValue).toBe("было");
  // Spaces alone are no text: saving sends nothing and leaves the editor open. Below, the outer
  // spaces are cut off and the line break inside is kept.
  composer().setEditingValue("  ");
  composer().saveEditing();
  expect(composer().editingMessageId).toBe(3);
  composer().setEditingValue(" первая\nвторая ");
  composer().saveEditing();
  expect(sentSince("message.edit")).toEqual([
    { messageId: 3, channelId: 5, content: "первая\nвторая" },
  ]);
  expect(composer().editingMessageId).toBeNull();

  composer().startEditing(aMessage({ id: 3 }));
  receive("channel:5:message.delete", aMessage({ id: 4 }));
  expect(composer().editingMessageId).toBe(3);
  receive("channel:5:message.delete", aMessage({ id: 3 }));
  expect(composer().editingMessageId).toBeNull();
  composer().startEditing(aMessage({ id: 4 }));
  receive("guild.channel.cleared", { guildId: 7, channelId: 5 });
  expect(composer().editingMessageId).toBeNull();
});

test("a deletion is done when the room tells it, and is else said to have failed", async () => {
  const { composer, open, passSettling, receive } = aComposer();
  composer().startEditing(aMessage({ id: 3 }));
  // Not awaited, since the promise can wait on the test's clock, which moves only further down.
  // The deletion of 4 is no answer for 3, so ten seconds later 3 counts as undeleted and its edit
  // goes on.
  void composer().deleteMessage(3);
  receive("channel:5:message.delete", aMessage({ id: 4 }));
  await passSettling(10_000);
  expect(composer()).toMatchObject({ editingMessageId: 3, undeletedId: 3 });
  composer().setText("Ну и ладно");
  composer().send();
  expect(composer().undeletedId).toBeNull();

  // A new attempt takes the old failure away at once, and the room's word about 3 completes it.
  const again = composer().deleteMessage(3);
  expect(composer().undeletedId).toBeNull();
  receive("channel:5:message.delete", aMessage({ id: 3 }));
  await again;
  void composer().deleteMessage(4);
  // The place is left before the ten seconds are over, so the failure to delete 4 must not appear
  // in channel 6.
  open(6);
  await passSettling(10_000);
  expect(composer()).toMatchObject({ editingMessageId: null, undeletedId: null });
});
