/** The user sees his own camera as in a mirror; a screen must be readable. */
export function pictureClass(picture: {
  readonly isLocal: boolean;
  readonly isScreenStream: boolean;
}): string {
  if (picture.isScreenStream) return "is-screen";
  return picture.isLocal ? "is-mirrored" : "";
}
