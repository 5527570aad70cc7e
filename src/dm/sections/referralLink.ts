import { linkForOthers } from "../../core/api/baseAddresses";

const INVITATION = "Присоединяйся к Velmora по моей ссылке";

/** What a referral code is passed on with; null without a code. */
export function referralLinks(code: string | null | undefined) {
  if (!code) return null;
  const link = linkForOthers(`/ref/${code}`);
  const message = encodeURIComponent(`${INVITATION}: ${link}`);
  return {
    link,
    telegram: `https://t.me/share/url?url=${encodeURIComponent(link)}&text=${message}`,
    whatsApp: `https://wa.me/?text=${message}`,
    /** For the system's own window of sharing. */
    sheet: { title: "Velmora", text: INVITATION, url: link },
  };
}
