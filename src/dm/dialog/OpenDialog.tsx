import { useState } from "react";
import { DM_CALL_HOST_ID, offerCallHost } from "../../core/dialogs/callHost";
import type { Id } from "../../core/records";
import { ChatView } from "../../messages/ChatView";
import { LoadingIndicator } from "../../ui/LoadingIndicator";
import { PHONE_LAYOUT, useMediaQuery } from "../../ui/useMediaQuery";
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
  const isPhone = useMediaQuery(PHONE_LAYOUT);
  /** The group whose people were asked for; in the next one they stand beside the messages again. */
  const [membersOf, setMembersOf] = useState<Id | null>(null);
  // On a phone they would cover the messages.
  if (isPhone && membersOf !== null && membersOf !== dialogId) setMembersOf(null);
  const hasMembers = membersOf !== null && isGroup && !isChatHidden;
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
            onToggleMembers={() => setMembersOf(hasMembers ? null : dialogId)}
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
      <MembersColumn isOpen={hasMembers} onClose={() => setMembersOf(null)} />
    </div>
  );
}
