import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { attempt } from "../../core/api/attempt";
import type { AttemptState } from "../../core/api/attempt";
import { dropIfRefused } from "../../core/api/dropIfRefused";
import { clampTextLength, USERNAME_MAX_LENGTH } from "../../core/api/textLimits";
import type { AuthContextValue } from "../../core/session/AuthProvider";
import { whenChanged } from "../../core/whenChanged";
import { findPictureFault, findProfileChanges, freshAddress, releasePicked } from "./profileRules";

export interface ProfileForm extends AttemptState {
  readonly username: string;
  readonly email: string;
  /** Picked, and not saved yet. */
  readonly avatarFile: File | null;
  readonly coverFile: File | null;
  /** Shown ahead of the account's own pictures; "" shows those. */
  readonly avatarPreview: string;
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
  return createStore<ProfileForm>((set, get) => {
    /** The texts that are on their way. */
    let sent: Partial<Pick<ProfileForm, "username" | "email">> = {};

    /** A text gives way only when that very value changes in the account, and not while it is typed on. */
    function follow(name: "username" | "email", maxLength: number): () => void {
      const read = (): string => session.getState().user?.[name] ?? "";
      return whenChanged(
        [session],
        () => [read()],
        () => {
          const isTypedOn = sent[name] !== undefined && sent[name] !== get()[name];
          if (!isTypedOn) set({ [name]: clampTextLength(read(), maxLength) });
        },
      );
    }

    function showAvatar(avatarPreview: string): void {
      releasePicked(get().avatarPreview);
      set({ avatarPreview });
    }

    async function saveAvatar(file: File): Promise<void> {
      const { updateAvatar } = session.getState();
      const reply = await dropIfRefused(updateAvatar(file), get().dropAvatar);
      if (reply?.avatar) showAvatar(freshAddress(reply.avatar));
      set({ avatarFile: null });
    }

    async function saveCover(file: File): Promise<void> {
      const { updateCover } = session.getState();
      const reply = await dropIfRefused(updateCover(file), get().dropCover);
      if (reply?.cover) set({ coverPreview: freshAddress(reply.cover) });
      set({ coverFile: null });
    }

    return {
      username: "",
      email: "",
      avatarFile: null,
      coverFile: null,
      avatarPreview: "",
      coverPreview: "",
      busy: false,
      error: null,
      message: null,

      changeUsername: (text) => set({ username: clampTextLength(text, USERNAME_MAX_LENGTH) }),
      changeEmail: (email) => set({ email }),

      pickAvatar(file) {
        const error = findPictureFault({ avatar: file }, session.getState().user);
        set({ avatarFile: error ? null : file, message: null, error });
        showAvatar(error ? "" : URL.createObjectURL(file));
      },
      pickCover(file) {
        const error = findPictureFault({ cover: file }, session.getState().user);
        set({ coverFile: error ? null : file, message: null, error });
      },
      dropAvatar() {
        showAvatar("");
        set({ avatarFile: null });
      },
      dropCover: () => set({ coverFile: null }),

      async save() {
        const { busy, avatarFile, coverFile, username, email } = get();
        const { user, updateProfile } = session.getState();
        if (busy || !user) return;
        const error = findPictureFault({ avatar: avatarFile, cover: coverFile }, user);
        const changes = findProfileChanges({ username, email }, user);
        set({ error, message: null });
        if (error) return;
        if (!avatarFile && !coverFile && !changes) {
          set({ message: "Нет изменений" });
          return;
        }
        sent = { username, email };
        const saved: string[] = [];
        // One after the other: what was saved before a failure is no longer pending.
        await attempt(
          async () => {
            if (avatarFile) {
              await saveAvatar(avatarFile);
              saved.push("Аватар обновлен");
            }
            if (coverFile) {
              await saveCover(coverFile);
              saved.push("Обложка обновлена");
            }
            if (changes) {
              await updateProfile(changes);
              saved.push("Данные сохранены");
            }
          },
          {
            show: set,
            failure: "Не удалось сохранить изменения.",
            take: () => set({ message: saved.join(". ") }),
          },
        );
        sent = {};
      },

      start() {
        const ends = [follow("username", USERNAME_MAX_LENGTH), follow("email", Infinity)];
        return () => {
          for (const end of ends) end();
          releasePicked(get().avatarPreview);
        };
      },
    };
  });
}
