import { ChevronDown } from "lucide-react";
import { leaveFocusAround } from "./leaveFocusAround";
import "./ToLatestButton.css";

interface Props {
  /** What has come below while the reader was further up. */
  unreadCount: number;
  onPress: () => void;
}

/** Leads to the end of a conversation. It floats over the lower corner of what it stands in. */
export function ToLatestButton({ unreadCount, onPress }: Props) {
  return (
    <button
      ref={leaveFocusAround}
      type="button"
      className="to-latest"
      title="К последним сообщениям"
      aria-label="К последним сообщениям"
      onClick={onPress}
    >
      <ChevronDown aria-hidden size={20} strokeWidth={1.75} />
      {unreadCount > 0 && <span className="badge">{unreadCount}</span>}
    </button>
  );
}
