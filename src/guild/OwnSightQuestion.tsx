import type { AttemptState } from "../core/api/attempt";
import { ConfirmDialog } from "../ui/ConfirmDialog";

interface Props extends Partial<AttemptState> {
  name: string;
  isCategory?: boolean;
  onConfirm: () => void | Promise<unknown>;
  onClose: () => void;
}

/** Before a manager hides a channel from himself: what he doesn't see he can't show again. */
export function OwnSightQuestion({ name, isCategory = false, ...question }: Props) {
  return (
    <ConfirmDialog {...question} title="Скрыть и от себя?" action="Всё равно скрыть">
      {isCategory
        ? `Вы тоже перестанете видеть каналы категории «${name}», в которых просмотр не разрешён вашей роли отдельно.`
        : `Вы тоже перестанете видеть канал «${name}» и не сможете вернуть его сами.`}
    </ConfirmDialog>
  );
}
