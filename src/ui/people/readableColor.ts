/**
 * A colour that a role, a tag or a game has chosen without knowing the theme, made as dark or as light as
 * text must be there. A browser that can't do it shows the text in the colour of what surrounds it.
 */
export function readableColor(color: string): string {
  const lightness = "clamp(var(--name-lightness-min), l, var(--name-lightness-max))";
  return `oklch(from ${color} ${lightness} min(c, 0.15) h)`;
}
