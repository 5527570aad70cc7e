/*
 * Holds what the user is changing about name, address and pictures in one store, apart from the
 * account until save() sends it. The texts begin with a stored draft and then follow the session
 * while a field is untouched; both this following and the keeping of drafts run only between
 * start() and the call of its result. A picture is checked when picked and again in save(), which
 * sends avatar, cover and texts in that order and joins what each step returns into one message.
 * The shared variable sent links saving to following: it tells which texts the account may
 * overwrite although somebody typed them.
 */
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import type { ProfileChanges } from "../../core/api/account";
import { attempt } from "../../core/api/attempt";
import type { AttemptState } from "../../core/api/attempt";
import { dropIfRefused } from "../../core/api/dropIfRefused";
import { createEndableUploads } from "../../core/api/endableUploads";
import { SERVICE_SILENT } from "../../core/api/refusal";
import { clampTextLength, USERNAME_MAX_LENGTH } from "../../core/api/textLimits";
import { storedDraft } from "../../core/drafts";
import type { AuthContextValue } from "../../core/session/AuthProvider";
import { whenChanged } from "../../core/whenChanged";
import { editsWithoutSent } from "../../core/withoutSent";
import { findPictureFault, findProfileChanges, freshAddress, releasePicked } from "./profileRules";

interface ProfileTexts {
  readonly username: string;
  readonly email: string;
}

export interface ProfileForm extends AttemptState, ProfileTexts {
  /** Picked, and not saved yet. */
  readonly avatarFile: File | null;
  readonly coverFile: File | null;
  /** Shown ahead of the account's own pictures; "" shows those. */
  readonly avatarPreview: string;
  /**
   * Filled only after a save, from the reply: a picked cover gets no address of its own before
   * that, unlike the avatar.
   */
  readonly coverPreview: string;
  readonly message: string | null;
  readonly changeUsername: (text: string) => void;
  readonly changeEmail: (text: string) => void;
  readonly pickAvatar: (file: File) => void;
  readonly pickCover: (file: File) => void;
  /** What was picked is not to be saved after all. */
  readonly dropAvatar: () => void;
  readonly dropCover: () => void;
  readonly save: () => Promise<void>;
  /** Follows the account until the result is called. */
  readonly start: () => () => void;
}

/** The user's name, address and pictures, as they are being changed. */
export function createProfileForm(session: StoreApi<AuthContextValue>): StoreApi<ProfileForm> {
  // The user's id is read once, here, so the draft stays tied to whoever was signed in when the
  // form was made, even if the session changes later.
  const draft = storedDraft(
    { userId: session.getState().user?.id ?? null, name: "profile" },
    textsOf,
  );

  const form = createStore<ProfileForm>((set, get) => {
    /** The texts that are on their way. */
    let sent: Partial<ProfileTexts> = {};
    const uploads = createEndableUploads<"avatar" | "cover">();

    /** The field follows the account until somebody types in it, and again once that has been saved. */
    function follow(name: keyof ProfileTexts): () => void {
      // The account's text as last seen. Starting with "" makes an empty field count as untouched,
      // while a restored draft with text in it stays.
      let before = "";
      return whenChanged(
        [session],
        () => [textsOf(session.getState().user)[name]],
        (stored) => {
          // Say the account has "ann" and "anna" is being sent: when the account turns to "anna",
          // the field equals sent and takes the stored text. Had somebody typed "annab" meanwhile,
          // it would match neither value and be left alone.
          if ([before, sent[name]].includes(get()[name])) set({ [name]: stored });
          before = stored;
        },
      );
    }

    /** What differs from the account waits for who looks at another page. */
    function keepTyped(): void {
      const { user } = session.getState();
      // With his sign-out it is gone, and must not come back.
      if (!user) return;
      const typed = editsWithoutSent(textsOf(get()), textsOf(user));
      if (Object.keys(typed).length > 0) draft.write(textsOf(typed));
      else draft.remove();
    }

    function showAvatar(avatarPreview: string): void {
      // Has to come before the new address is set: afterwards nothing holds the old one, and the
      // picked file would stay in the browser's memory.
      releasePicked(get().avatarPreview);
      set({ avatarPreview });
    }

    function forgetAvatar(): void {
      showAvatar("");
      set({ avatarFile: null });
    }

    const forgetCover = (): void => set({ coverFile: null });

    /** Each gives what it has to say when it is done. */
    async function saveAvatar(): Promise<string | null> {
      const { avatarFile } = get();
      if (!avatarFile) return null;
      // The file and the request are taken before the wait, so this upload keeps the file that was
      // there when it began.
      const { updateAvatar } = session.getState();
      const reply = await uploads.send("avatar", (signal) =>
        dropIfRefused(updateAvatar(avatarFile, signal), forgetAvatar),
      );
      // Puts the saved picture in place of the local one, which showAvatar releases on the way.
      if (reply?.avatar) showAvatar(freshAddress(reply.avatar));
      set({ avatarFile: null });
      // An empty reply is passed on as it is, and save() filters it out of the message.
      return reply && "Аватар обновлен";
    }

    async function saveCover(): Promise<string | null> {
      const { coverFile } = get();
      if (!coverFile) return null;
      const { updateCover } = session.getState();
      const reply = await uploads.send("cover", (signal) =>
        dropIfRefused(updateCover(coverFile, signal), forgetCover),
      );
      if (reply?.cover) set({ coverPreview: freshAddress(reply.cover) });
      forgetCover();
      return reply && "Обложка обновлена";
    }

    async function saveTexts(changes: ProfileChanges | null): Promise<string | null> {
      if (!changes) return null;
      await session.getState().updateProfile(changes);
      return "Данные сохранены";
    }

    return {
      ...draft.read(),
      avatarFile: null,
      coverFile: null,
      avatarPreview: "",
      coverPreview: "",
      busy: false,
      error: null,
      message: null,

      // Cut at each keystroke, so the field can't hold more than the limit. The address is stored
      // as typed; findProfileChanges trims both when saving.
      changeUsername: (text) => set({ username: clampTextLength(text, USERNAME_MAX_LENGTH) }),
      changeEmail: (email) => set({ email }),

      pickAvatar(file) {
        const error = findPictureFault({ avatar: file }, session.getState().user);
        // A faulty pick also discards the file picked before it: file and preview are cleared
        // together, so the form can't show one picture and send another.
        set({ avatarFile: error ? null : file, message: null, error });
        showAvatar(error ? "" : URL.createObjectURL(file));
      },
      pickCover(file) {
        const error = findPictureFault({ cover: file }, session.getState().user);
        set({ coverFile: error ? null : file, message: null, error });
      },
      dropAvatar() {
        // The upload is taken back first, then the file is forgotten; the key must be the one that
        // saveAvatar sends under.
        uploads.takeBack("avatar");
        forgetAvatar();
      },
      dropCover() {
        uploads.takeBack("cover");
        forgetCover();
      },

      async save() {
        const { busy, avatarFile, coverFile, username, email } = get();
        const { user } = session.getState();
        // One save at a time: a second one would overwrite sent and upload the same files again.
        if (busy || !user) return;
        const error = findPictureFault({ avatar: avatarFile, cover: coverFile }, user);
        // Worked out before the uploads start, so what is typed while they run waits for the next
        // save.
        const changes = findProfileChanges({ username, email }, user);
        set({ error, message: null });
        if (error) return;
        if (!avatarFile && !coverFile && !changes) {
          set({ message: "Нет изменений" });
          return;
        }
        // The fields as typed, not the trimmed changes: "ann " is compared with the field, which
        // then takes the account's "ann".
        sent = { username, email };
        // With an avatar and texts but no cover this becomes ["Аватар обновлен", null, "Данные
        // сохранены"], shown as "Аватар обновлен. Данные сохранены".
        const saved: (string | null)[] = [];
        // One after the other: what was saved before a failure is no longer pending.
        async function saveAll(): Promise<void> {
          saved.push(await saveAvatar());
          saved.push(await saveCover());
          saved.push(await saveTexts(changes));
        }
        await attempt(saveAll, {
          show: set,
          failure: "Не удалось сохранить изменения.",
          silence: SERVICE_SILENT,
          take: () => set({ message: saved.filter(Boolean).join(". ") }),
        });
        // Cleared only after the attempt is over, so that account changes arriving during it still
        // find the sent texts.
        sent = {};
      },

      start() {
        const ends = [
          follow("username"),
          follow("email"),
          whenChanged(
            [form, session],
            () => [textsOf(get()), textsOf(session.getState().user)].flatMap(Object.values),
            keepTyped,
          ),
        ];
        // Besides ending the three watchers this releases a picked avatar's address, which would
        // otherwise outlive the form's use.
        return () => {
          for (const end of ends) end();
          releasePicked(get().avatarPreview);
        };
      },
    };
  });
  return form;
}

/** Of an account, of the fields, or of what was kept of them. */
function textsOf(texts: unknown): ProfileTexts {
  // A signed-out user gives null here, and the empty object lets the fields be read all the same.
  const { username, email } = (texts ?? {}) as Partial<ProfileTexts>;
  // Both texts pass through the same function, but Infinity leaves the address without a limit of
  // length.
  return {
    username: clampTextLength(username, USERNAME_MAX_LENGTH),
    email: clampTextLength(email, Infinity),
  };
}
