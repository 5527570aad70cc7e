import type { ReactNode } from "react";
import "./MessageLink.css";

interface Props {
  /** As `toWebAddress` gives it. */
  address: string;
  children: ReactNode;
}

/** A link that someone wrote into a message: the page it opens learns nothing about this one. */
export function MessageLink({ address, children }: Props) {
  return (
    <a className="message-link" href={address} target="_blank" rel="noopener noreferrer">
      {children}
    </a>
  );
}
