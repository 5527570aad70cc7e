import { useEffect } from "react";
import { useAccountSettings } from "../accountSettings";
import { CameraCard } from "./CameraCard";
import { VoiceCard } from "./VoiceCard";
import "./voice-video.css";

export function VoiceSection() {
  const { microphone, camera, pttKey } = useAccountSettings();
  useEffect(
    () => () => {
      // Whoever has left neither sees nor hears that a device is still open.
      for (const store of [microphone, camera, pttKey]) store.getState().stop();
    },
    [microphone, camera, pttKey],
  );
  return (
    <>
      <VoiceCard />
      <CameraCard />
    </>
  );
}
