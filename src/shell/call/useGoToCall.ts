import { matchPath, useLocation, useNavigate } from "react-router";
import { useVoice } from "../../voice/VoiceProvider";
import type { CallPlace } from "./callPlace";

/** Opens the page of a call, unless the user is there, and has it show the room. */
export function useGoToCall(): (place: CallPlace) => void {
  const requestFocus = useVoice((voice) => voice.requestFocus);
  const { pathname } = useLocation();
  const navigate = useNavigate();
  return ({ path, focusChannelId }) => {
    if (focusChannelId !== null) {
      requestFocus(focusChannelId);
    }
    if (!matchPath({ path, end: false }, pathname)) {
      void navigate(path);
    }
  };
}
