import { TaskbarCall } from "../call/TaskbarCall";
import { NotificationBell } from "../notices/NotificationBell";
import { QuickAccess } from "./QuickAccess";
import { TaskbarNavigation } from "./TaskbarNavigation";
import { UserArea } from "./UserArea";
import "./Taskbar.css";

/** The bar along the bottom of the wide layout: where to go, the running call, the user. */
export function Taskbar() {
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
    </div>
  );
}
