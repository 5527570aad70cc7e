/**
 * A colour that a role, a tag or a game has chosen without knowing the theme, so that text in it can be
 * read; "--name-color-share" is the theme's part.
 */
export function readableColor(color: string): string {
  return `color-mix(in srgb, ${color} var(--name-color-share, 100%), var(--text))`;
}
