/*
 * Keeps the forms for a new channel and a new category of one guild, as two stores that outlive
 * their dialogs. Both send through the same submit, which trims the name, reports progress and
 * failure into the store, and clears from the field what was sent. The channel form first asks the
 * guild whether the name is taken. The typed names are also kept as drafts by user and guild.
 */
import { createStore } from "zustand";
import type { StoreApi } from "zustand";
import { attempt } from "../../core/api/attempt";
import type { AttemptState } from "../../core/api/attempt";
import { keepDraft } from "../../core/drafts";
import type { Channel, ChannelCategory, ChannelType, Id } from "../../core/records";
import { withoutSent } from "../../core/withoutSent";
import type { ChannelChanges } from "../page/channelChanges";

/** What is typed for something new. It waits in its guild while the dialog is closed. */
interface CreationForm extends AttemptState {
  readonly name: string;
}

export interface ChannelForm extends CreationForm {
  /** Ends with the dialog. */
  readonly type: ChannelType;
  /** Null when nothing was created: `error` says why. */
  readonly create: (categoryId: Id) => Promise<Channel | null>;
}

export interface CategoryForm extends CreationForm {
  /** The same. */
  readonly create: () => Promise<ChannelCategory | null>;
}

const EMPTY = { name: "", busy: false, error: null };

type Source = {
  getState(): Pick<ChannelChanges, "isNameTaken" | "createChannel" | "createCategory">;
};

export interface CreationForms {
  readonly channel: StoreApi<ChannelForm>;
  readonly category: StoreApi<CategoryForm>;
}

export function createCreationForms(guild: Source, userId: Id | null, guildId: Id): CreationForms {
  const made = { channel: createChannelForm(guild), category: createCategoryForm(guild) };
  // Of the form, just the name is a draft. Type, busy and error are left out, so a restored form
  // never starts out as busy or failed.
  const draft = { userId, fields: ["name"] as const };
  // The guild's id in the key keeps the drafts of two guilds apart, and the prefix those of the
  // two forms.
  keepDraft(made.channel, { ...draft, name: `newChannel:${guildId}` });
  keepDraft(made.category, { ...draft, name: `newCategory:${guildId}` });
  return made;
}

function createChannelForm(guild: Source): StoreApi<ChannelForm> {
  return createStore<ChannelForm>((set, get) => ({
    ...EMPTY,
    type: "text",
    async create(categoryId) {
      // Read once, so that the check and the request speak of the same type even if another is
      // chosen while the request runs.
      const { type } = get();
      if (guild.getState().isNameTaken({ name: get().name.trim(), type, categoryId })) {
        set({ error: "Такой канал в этой категории уже есть." });
        return null;
      }
      const create = (name: string): Promise<Channel> =>
        guild.getState().createChannel({ name, type, categoryId });
      // get() hands over a snapshot: submit later needs the name as it was at this moment, not as
      // it has become.
      return submit(get(), set, create, "Не удалось создать канал.");
    },
  }));
}

function createCategoryForm(guild: Source): StoreApi<CategoryForm> {
  return createStore<CategoryForm>((set, get) => ({
    ...EMPTY,
    create: () =>
      submit(get(), set, guild.getState().createCategory, "Не удалось создать категорию."),
  }));
}

/**
 * Resolves to the created record, or to null for a blank name, a request still running or a
 * failure. It does not reject for a refused request: attempt puts the message into the store.
 */
async function submit<Created>(
  form: CreationForm,
  set: StoreApi<CreationForm>["setState"],
  create: (name: string) => Promise<Created>,
  failure: string,
): Promise<Created | null> {
  const name = form.name.trim();
  if (!name || form.busy) return null;
  // Filled in by take, which runs on success alone, so a failure leaves null to be returned.
  let created: Created | null = null;
  await attempt(() => create(name), {
    show: set,
    failure,
    take(answer) {
      created = answer;
      // Compared with the untrimmed name, because that is what the field held when sending began.
      // Whatever was typed after it stays for the next one.
      set((now) => ({ name: withoutSent(now.name, form.name) }));
    },
  });
  return created;
}
