import { useEffect, useState } from "react";

/** A few words about what has just been done; each new note has its whole time. */
export function useFadingNote(milliseconds: number) {
  const [note, setNote] = useState<{ text: string } | null>(null);
  useEffect(() => {
    const timer = note && setTimeout(() => setNote(null), milliseconds);
    return () => clearTimeout(timer ?? undefined);
  }, [note, milliseconds]);
  return [note?.text ?? null, (text: string) => setNote({ text })] as const;
}
