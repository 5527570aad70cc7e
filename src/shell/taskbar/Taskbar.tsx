import { useEffect } from "react";
import { connectSocket } from "../../core/gateway/socket";
import { TaskbarCall } from "../call/TaskbarCall";
import { NotificationBell } from "../notices/NotificationBell";
import { useCallActivityReports } from "../call/callPresence";
import { QuickAccess } from "./QuickAccess";
import { TaskbarNavigation } from "./TaskbarNavigation";
import { UserArea } from "./UserArea";
import "./Taskbar.css";

/** The bar along the bottom of the wide layout: where to go, the running call, the user. */
export function Taskbar() {
  useEffect(() => connectSocket(), []);
  return (
    <div className="taskbar" tabIndex={-1}>
      <div className="taskbar-zone">
        <TaskbarNavigation />
        <QuickAccess />
      </div>
      <TaskbarCall />
      <div className="taskbar-zone is-end">
        <NotificationBell />
        <UserArea />
      </div>
      <CallActivityReports />
    </div>
  );
}

/** Draws nothing. It is a component of its own so that changes of the call do not redraw the taskbar. */
function CallActivityReports() {
  useCallActivityReports();
  return null;
}
