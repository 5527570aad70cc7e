/*
 * Gives each avatar frame its emoji and words, with a common look for keys that have no entry.
 */
import type { Frame } from "../../core/records";

interface FrameLook {
  readonly emoji: string;
  readonly subtitle: string;
  readonly description: string;
}

/**
 * Typed by Frame, so a frame added to that type doesn't compile until it has a look here.
 */
const STORE_FRAME_VISUALS: Readonly<Record<Frame, FrameLook>> = {
  neonPulse: {
    emoji: "⚡",
    subtitle: "Неоновая энергия",
    description: "Электрические вспышки по контуру аватара сервера.",
  },
  emberGlow: {
    emoji: "🔥",
    subtitle: "Огненный стиль",
    description: "Тёплое пульсирующее свечение с эффектом раскалённого металла.",
  },
  auroraRing: {
    emoji: "🌌",
    subtitle: "Северное сияние",
    description: "Мягкие переливы, которые красиво смотрятся в списке серверов.",
  },
};

/** The service may offer frames that are newer than this client. */
export function frameLookOf(key: string): FrameLook {
  // `hasOwn` looks at the table's own entries only. A key such as "constructor" would be found on
  // the prototype by `in`, and yield something that is no look. The cast holds because of this
  // check.
  return Object.hasOwn(STORE_FRAME_VISUALS, key)
    ? STORE_FRAME_VISUALS[key as Frame]
    : {
        emoji: "✨",
        subtitle: "Авторский стиль",
        description: "Уникальная рамка для выделения сервера в списке.",
      };
}
