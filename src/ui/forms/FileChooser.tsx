import type { Ref } from "react";

interface Props {
  ref: Ref<HTMLInputElement>;
  /** Media types that it offers. */
  accept?: string;
  disabled?: boolean;
  onFile: (file: File) => void;
}

/** The system's file chooser: it is not seen, and opens when the element in its `ref` is clicked. */
export function FileChooser({ onFile, ...input }: Props) {
  return (
    <input
      {...input}
      type="file"
      hidden
      onChange={({ target }) => {
        const [file] = target.files ?? [];
        // So that the same file can be chosen again.
        target.value = "";
        if (file) onFile(file);
      }}
    />
  );
}
