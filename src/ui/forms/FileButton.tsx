import { useRef } from "react";
import type { ReactNode } from "react";
import { FileChooser } from "./FileChooser";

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
      <FileChooser ref={chooserRef} accept={accept} disabled={disabled} onFile={onFile} />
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
