import { useRef } from "react";
import type { ReactNode } from "react";

interface Props {
  /** Media types that the chooser offers. */
  accept?: string;
  className?: string;
  disabled?: boolean;
  onFile: (file: File) => void;
  children: ReactNode;
}

/** Opens the system's file chooser. Whether the file will do is decided by whoever gets it. */
export function FileButton({ accept, className = "btn-ghost", disabled, onFile, children }: Props) {
  const chooserRef = useRef<HTMLInputElement>(null);
  return (
    <>
      <input
        ref={chooserRef}
        type="file"
        accept={accept}
        hidden
        disabled={disabled}
        onChange={({ target }) => {
          const [file] = target.files ?? [];
          // So that the same file can be chosen again.
          target.value = "";
          if (file) onFile(file);
        }}
      />
      <button
        type="button"
        className={className}
        disabled={disabled}
        onClick={() => chooserRef.current?.click()}
      >
        {children}
      </button>
    </>
  );
}
