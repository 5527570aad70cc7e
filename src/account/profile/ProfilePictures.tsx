/*
 * Shows the pickers for cover and avatar, each with the picture just picked or else the one the
 * account has. Picking and taking back go to the profile store, which uploads nothing before the
 * form is saved. While saving, both pickers are disabled, but only one with a file in the form
 * looks busy.
 */
import { useStore } from "zustand";
import { initialsOf } from "../../core/api/textLimits";
import { shownName } from "../../core/people/shownName";
import { userImageOf } from "../../core/recordFields";
import { useAuth } from "../../core/session/AuthProvider";
import { PictureField } from "../../ui/PictureField";
import { useAccountSettings } from "../accountSettings";

export function ProfilePictures() {
  // An empty preview means that nothing is picked. That is why the previews below fall back with
  // || and not ??, which would keep the empty string and hide the saved picture.
  const form = useStore(useAccountSettings().profile);
  // Gives null without a user, so userImageOf is called only with a real one.
  const avatar = useAuth((auth) => auth.user && userImageOf(auth.user));
  const cover = useAuth((auth) => auth.user?.cover);
  const username = useAuth((auth) => auth.user?.username);
  return (
    <>
      <div className="account-picture">
        <p>Обложка профиля</p>
        <PictureField
          shape="wide"
          value={form.coverPreview || cover}
          alt="Обложка"
          label="Загрузить обложку"
          emptyText="Обложка профиля"
          hint={
            <>
              PNG или JPG, до 10 МБ. GIF для обложки не поддерживается.
              {form.coverFile && <PickedFile name={form.coverFile.name} />}
            </>
          }
          busy={form.busy && form.coverFile !== null}
          disabled={form.busy}
          onFile={form.pickCover}
          onTakeBack={form.coverFile ? form.dropCover : undefined}
        />
      </div>
      <div className="account-picture">
        <p>Аватар профиля</p>
        <PictureField
          shape="round"
          value={form.avatarPreview || avatar}
          alt="Аватар"
          label="Загрузить аватар"
          initials={initialsOf(username) || "U"}
          hint="PNG/JPG до 5 МБ. GIF-аватар доступен для Premium и PRO."
          busy={form.busy && form.avatarFile !== null}
          disabled={form.busy}
          onFile={form.pickAvatar}
          onTakeBack={form.avatarFile ? form.dropAvatar : undefined}
        />
      </div>
    </>
  );
}

/** A cover shows only once it is saved; until then its name tells that it was picked. */
function PickedFile({ name }: { name: string }) {
  // An output element, so that screen readers can announce the name when it appears.
  return <output className="account-picked truncate">Выбран файл: {shownName(name)}</output>;
}
