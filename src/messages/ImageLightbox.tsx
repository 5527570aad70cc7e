import { useId } from "react";
import { X } from "lucide-react";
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
  const imageId = useId();
  if (!open) {
    return null;
  }
  return (
    <Modal className="image-lightbox" labelledBy={imageId} onClose={onClose}>
      <img id={imageId} src={src} alt={alt || "image"} />
      <button type="button" className="btn-icon" aria-label="Закрыть" onClick={onClose}>
        <X aria-hidden size={20} strokeWidth={1.75} />
      </button>
    </Modal>
  );
}
