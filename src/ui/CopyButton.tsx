import { Check, Copy } from "lucide-react";
import { useEffect, useState } from "react";
import { copyTextToClipboard } from "./copyTextToClipboard";

const ANSWER_MS = 2000;
const ANSWERS = { copied: "Скопировано", failed: "Не удалось скопировать" } as const;

interface Props {
  /** What goes into the clipboard. */
  text: string;
  /** The button's words. */
  label?: string;
  /** Shows the pictogram alone, for rows. */
  iconOnly?: boolean;
  className?: string;
  disabled?: boolean;
  /** For who tells the result in words of their own. */
  onCopied?: (isCopied: boolean) => void;
}

/** Copies a text and says for two seconds whether that worked. */
export function CopyButton({
  text,
  label = "Скопировать",
  iconOnly = false,
  className = iconOnly ? "btn-icon" : "btn-ghost",
  disabled,
  onCopied,
}: Props) {
  const [answer, setAnswer] = useState<keyof typeof ANSWERS | null>(null);
  useEffect(() => {
    const timer = answer && setTimeout(() => setAnswer(null), ANSWER_MS);
    return () => clearTimeout(timer ?? undefined);
  }, [answer]);

  async function copy(): Promise<void> {
    const isCopied = await copyTextToClipboard(text);
    setAnswer(isCopied ? "copied" : "failed");
    onCopied?.(isCopied);
  }

  const words = answer ? ANSWERS[answer] : label;
  const Icon = answer === "copied" ? Check : Copy;
  return (
    <button
      type="button"
      className={className}
      disabled={disabled}
      title={iconOnly ? words : undefined}
      aria-label={iconOnly ? words : undefined}
      onClick={() => void copy()}
    >
      <Icon aria-hidden size={18} strokeWidth={1.75} />
      {!iconOnly && words}
      <output className="sr-only">{answer && words}</output>
    </button>
  );
}
