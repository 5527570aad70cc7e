/*
 * Renders a fixed list of the advantages on offer, each with an icon, a title and a text. The
 * entries are constants, so the component needs no props and loads nothing.
 */
import { AudioLines, Sparkles, UsersRound } from "lucide-react";

/**
 * `title` is also the React key, so no two entries may share one. `Icon` keeps its capital because
 * JSX takes lower-case names for HTML elements.
 */
const BENEFITS = [
  {
    title: "Максимальное качество",
    text: "Прокачанные аудио‑алгоритмы и приоритетное соединение.",
    Icon: AudioLines,
  },
  {
    title: "Комьюнити‑эффект",
    text: "PRO‑серверы выделяются и получают больше возможностей.",
    Icon: UsersRound,
  },
  {
    title: "Статус и стиль",
    text: "Подчеркни уровень — бейджи и расширенный профиль.",
    Icon: Sparkles,
  },
];

export function Benefits() {
  return (
    <ul className="store-benefits">
      {BENEFITS.map(({ title, text, Icon }) => (
        <li key={title}>
          <Icon aria-hidden size={24} strokeWidth={1.75} />
          <div>
            <h3>{title}</h3>
            <p className="muted">{text}</p>
          </div>
        </li>
      ))}
    </ul>
  );
}
