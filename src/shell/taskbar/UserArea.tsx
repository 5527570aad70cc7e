/*
 * Shows the signed-in user at the end of the bar: the picture with the status button, the name,
 * the status and the way out. Each part selects just what it needs from the auth store, so a
 * change of the user record needn't redraw the others. The dot on the picture and the status text
 * both come from useDisplayedStatus and so agree.
 */
import { Power } from "lucide-react";
import { userImageOf } from "../../core/recordFields";
import { useAuth } from "../../core/session/AuthProvider";
import { StatusMenu } from "../../ui/people/StatusMenu";
import { UserName } from "../../ui/people/UserName";
import { Avatar } from "../../ui/Avatar";
import { IconButton } from "../../ui/IconButton";
import { usePopup } from "../../ui/usePopup";
import { useIsInCall } from "../call/callPresence";
import { displayedStatus } from "../../core/presence/statusOptions";

export function UserArea() {
  const logout = useAuth((auth) => auth.logout);
  return (
    <div className="taskbar-user">
      <OwnAvatar />
      <div className="taskbar-user-text">
        <OwnName />
        <OwnStatus />
      </div>
      <IconButton
        icon={Power}
        size={20}
        label="Выйти"
        className="taskbar-button"
        onClick={() => void logout()}
      />
    </div>
  );
}

/**
 * The area element surrounds both the button and the menu, so that a press on the picture or in
 * the menu doesn't count as one outside.
 */
function OwnAvatar() {
  const image = useAuth((auth) => auth.user && userImageOf(auth.user));
  const username = useAuth((auth) => auth.user?.username);
  const status = useDisplayedStatus();
  const { isOpen, close, areaRef, opener } = usePopup();

  return (
    <div ref={areaRef}>
      <Avatar image={image} name={username} alt={username || "User"} fallback="Г">
        <button
          {...opener}
          className="taskbar-status-button"
          title="Выбрать статус"
          aria-label="Выбрать статус"
        >
          <span className={`status-dot is-${status.key}`} />
        </button>
      </Avatar>
      {isOpen && <StatusMenu className="taskbar-popup" onChosen={close} />}
    </div>
  );
}

/** A component of its own, because the user record changes with every point and Coin. */
function OwnName() {
  return <UserName user={useAuth((auth) => auth.user)} className="taskbar-own-name" />;
}

function OwnStatus() {
  return <span className="taskbar-own-status">{useDisplayedStatus().label}</span>;
}

/**
 * Joins the user's own status with the call: an idle user in a call is shown as online. Just the
 * display changes; nothing is written to the user record here.
 */
function useDisplayedStatus() {
  const status = useAuth((auth) => auth.user?.status);
  return displayedStatus(status, useIsInCall());
}
