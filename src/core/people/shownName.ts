/** Marks that set the direction of a text. In a name they only serve to make it look like another one. */
const TURNING_MARKS = /\p{Bidi_Control}/gu;

const RIGHT_TO_LEFT_LETTERS =
  /[\u0590-\u08FF\uFB1D-\uFDFF\uFE70-\uFEFC\u{10800}-\u{10FFF}\u{1E800}-\u{1EFFF}]/u;

/**
 * The name of a person or a file as others may see it: "фото", a turning mark and "gnp.exe" would read
 * as the name of a picture. A name that runs from right to left leaves the words around it where they are.
 */
export function shownName(name: string | null | undefined): string {
  const plain = (name ?? "").replaceAll(TURNING_MARKS, "");
  return RIGHT_TO_LEFT_LETTERS.test(plain) ? `\u2068${plain}\u2069` : plain;
}
