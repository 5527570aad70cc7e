/*
 * Shows one picture in a modal that its button or the modal itself closes.
 */
import { useId } from "react";
import { X } from "lucide-react";
import { IconButton } from "../ui/IconButton";
import { Modal } from "../ui/Modal";
import "./ImageLightbox.css";

interface Props {
  open: boolean;
  src: string;
  alt?: string | null;
  onClose: () => void;
}

/** A picture, as large as the window allows. */
export function ImageLightbox({ open, src, alt, onClose }: Props) {
  // Stands before the early return, because hooks must run at every render.
  const imageId = useId();
  if (!open) {
    return null;
  }
  // The picture's `alt` names the dialog, hence the fallback for an empty one.
  return (
    <Modal className="image-lightbox" labelledBy={imageId} onClose={onClose}>
      <img id={imageId} src={src} alt={alt || "image"} />
      <IconButton icon={X} size={20} label="Закрыть" onClick={onClose} />
    </Modal>
  );
}
