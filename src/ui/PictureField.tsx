import { Camera, ImagePlus } from "lucide-react";
import { useRef, useState } from "react";
import type { DragEvent, ReactNode } from "react";
import { resolveMediaUrl } from "../core/people/mediaUrl";
import type { Path } from "../core/records";
import { FileChooser } from "./forms/FileChooser";
import { ErrorText } from "./states/ErrorText";
import { useMissing } from "./useMissing";
import "./PictureField.css";

interface Props {
  shape: "round" | "wide";
  /** What is seen now: a stored path or the address of a file not sent yet. */
  value: Path | null | undefined;
  /** Says what the picture is. */
  alt: string;
  /** Names the area that opens the file chooser, when the picture's name doesn't do. */
  label?: string;
  /** Stands in for a missing round picture. */
  initials?: string;
  /** Stands in for a missing wide one, before the button that chooses a file. */
  emptyText?: string;
  /** On the button that chooses a file; else it says what a press does to the picture there is. */
  chooseText?: string;
  /** Sizes and types that are taken. */
  hint?: ReactNode;
  error?: string | null;
  disabled?: boolean;
  /** A file is on its way. */
  busy?: boolean;
  /** Whether the file will do is decided by whoever gets it. */
  onFile: (file: File) => void;
  onRemove?: () => void;
  /** Lets go what was picked, also on its way; missing while there is nothing to let go. */
  onTakeBack?: () => void;
}

/** A picture that a press, the keyboard or a dropped file replaces. */
export function PictureField(props: Props) {
  const { shape, value, alt, label, hint, error, disabled = false, busy = false } = props;
  const isOff = disabled || busy;
  const chooserRef = useRef<HTMLInputElement>(null);
  const surfaceRef = useRef<HTMLButtonElement>(null);
  const { isOver, dropArea } = useFileDrop(isOff, props.onFile);
  const address = resolveMediaUrl(value);
  const [isMissing, noteMissing] = useMissing(address);
  const isSeen = address !== "" && !isMissing;
  const choose = (): void => chooserRef.current?.click();

  return (
    <div
      className={`picture-field is-${shape} ${isOver ? "is-over" : ""} ${isSeen ? "" : "is-empty"}`}
      aria-busy={busy}
      {...dropArea}
    >
      <div className="picture-field-frame">
        <button
          ref={surfaceRef}
          type="button"
          className="picture-field-surface"
          aria-label={label ?? alt}
          disabled={isOff}
          onClick={choose}
        >
          {isSeen ? (
            <img src={address} alt={alt} onError={noteMissing} />
          ) : (
            shape === "round" && <span>{props.initials}</span>
          )}
          {shape === "round" && !isOff && (
            <span className="picture-field-overlay">
              <Camera aria-hidden size={18} strokeWidth={1.75} />
              Изменить
            </span>
          )}
        </button>
        {shape === "wide" && (
          <WideActions {...props} isSeen={isSeen} isOff={isOff} choose={choose} />
        )}
      </div>
      <div className="picture-field-words">
        {shape === "round" && (
          <button type="button" className="btn-ghost btn-small" disabled={isOff} onClick={choose}>
            <Camera aria-hidden size={18} strokeWidth={1.75} />
            {props.chooseText ?? "Изменить"}
          </button>
        )}
        {props.onTakeBack && (busy || !disabled) && (
          <button
            type="button"
            className="btn-ghost btn-small"
            onClick={({ currentTarget }) => {
              // This button goes with the picture, and the keyboard must not go with it.
              if (document.activeElement === currentTarget) surfaceRef.current?.focus();
              props.onTakeBack?.();
            }}
          >
            Отменить выбор
          </button>
        )}
        {hint && <p className="caption">{hint}</p>}
        <ErrorText>{error}</ErrorText>
      </div>
      <FileChooser ref={chooserRef} accept="image/*" disabled={isOff} onFile={props.onFile} />
    </div>
  );
}

interface WideActionsProps extends Pick<Props, "emptyText" | "chooseText" | "onRemove"> {
  isSeen: boolean;
  isOff: boolean;
  choose: () => void;
}

function WideActions({
  isSeen,
  isOff,
  choose,
  emptyText = "Перетащите изображение или",
  chooseText,
  onRemove,
}: WideActionsProps) {
  if (!isSeen) {
    return (
      <div className="picture-field-invitation">
        <ImagePlus aria-hidden size={24} strokeWidth={1.75} />
        <span>{emptyText}</span>
        <button type="button" className="btn-ghost btn-small" disabled={isOff} onClick={choose}>
          {chooseText ?? "Загрузить"}
        </button>
      </div>
    );
  }
  return isOff ? null : (
    <div className="picture-field-actions">
      <button type="button" className="btn-ghost btn-small" onClick={choose}>
        {chooseText ?? "Изменить"}
      </button>
      {onRemove && (
        <button type="button" className="btn-ghost btn-small" onClick={onRemove}>
          Удалить
        </button>
      )}
    </div>
  );
}

/** Takes the first of the files that are let go over an element. */
function useFileDrop(isOff: boolean, onFile: (file: File) => void) {
  const [isOver, setOver] = useState(false);
  const dropArea = {
    onDragOver(event: DragEvent) {
      // Also when it is switched off: otherwise the browser would open the file.
      event.preventDefault();
      setOver(!isOff);
    },
    onDragLeave({ currentTarget, relatedTarget }: DragEvent) {
      if (!currentTarget.contains(relatedTarget as Node | null)) setOver(false);
    },
    onDrop(event: DragEvent) {
      event.preventDefault();
      setOver(false);
      const [file] = event.dataTransfer.files;
      if (file && !isOff) onFile(file);
    },
  };
  return { isOver, dropArea };
}
