import { useParams } from "react-router";
import { PHONE_LAYOUT, useMediaQuery } from "../ui/useMediaQuery";
import { DialogPage } from "./dialog/DialogPage";
import { DMHomePage } from "./DMHomePage";
import { DMNav } from "./DMNav";
import { DMPageProvider } from "./DMPageProvider";
import { NewGroupModal } from "./groups/NewGroupModal";
import { DMSidebar } from "./list/DMSidebar";
import { PhoneDialogBar } from "./PhoneDialogBar";
import "./DMPage.css";

/**
 * The direct messages: the list of dialogs, and beside it the open dialog or, at the address without one,
 * friends, requests and stickers. Both addresses are one page, so that the list keeps its place.
 */
export default function DMPage() {
  const isPhone = useMediaQuery(PHONE_LAYOUT);
  const { id } = useParams();
  return (
    <DMPageProvider>
      <main className="page-shell dm-page">
        {isPhone && <PhoneDialogBar />}
        <div className="dm-plane">
          {!isPhone && (
            <>
              <div className="panel">
                <DMNav />
              </div>
              <aside className="panel">
                <DMSidebar />
              </aside>
            </>
          )}
          {id === undefined ? <DMHomePage /> : <DialogPage />}
        </div>
        <NewGroupModal />
      </main>
    </DMPageProvider>
  );
}
