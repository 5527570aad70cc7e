import { useState } from "react";
import { DM_CALL_HOST_ID, offerCallHost } from "../../core/dialogs/callHost";
import type { Id } from "../../core/records";
import { ChatView } from "../../messages/ChatView";
import { LoadingIndicator } from "../../ui/LoadingIndicator";
import { useCallRequests } from "./call/useCallRequests";
import { useDialogCall } from "./call/useDialogCall";
import { MembersColumn } from "./group/MembersColumn";
import { DialogHeader } from "./header/DialogHeader";
import { useOpenDialog } from "./useOpenDialog";

/** Messages, the call above them, and the people of a group beside them. */
export function OpenDialog({ dialogId }: { dialogId: Id }) {
  const { dialog, isGroup } = useOpenDialog();
  const { isActive: isInCall } = useDialogCall(dialogId);
  const isChatHidden = useCallRequests(dialogId);
  const [wantsMembers, setWantsMembers] = useState(false);
  const hasMembers = wantsMembers && isGroup && !isChatHidden;
  return (
    <div className={`dialog-page ${hasMembers ? "has-members" : ""}`}>
      <section
        className={`panel dm-center ${isChatHidden ? "is-call-chat-hidden" : ""}`}
        // Where the keyboard goes on when a call goes.
        tabIndex={-1}
      >
        {/* The call says all this itself. */}
        {!isInCall && !isChatHidden && (
          <DialogHeader
            dialogId={dialogId}
            isMembersShown={hasMembers}
            onToggleMembers={() => setWantsMembers(!wantsMembers)}
          />
        )}
        <div ref={offerCallHost} id={DM_CALL_HOST_ID} className="dm-call-inline-host" />
        {!isChatHidden &&
          // A field for a dialog that may not exist would promise too much.
          (dialog ? (
            <ChatView />
          ) : (
            <div className="dialog-opening">
              <LoadingIndicator label="Загружаем сообщения..." />
            </div>
          ))}
      </section>
      <MembersColumn isOpen={hasMembers} onClose={() => setWantsMembers(false)} />
    </div>
  );
}
