import { useStore } from "zustand";
import { RangeField } from "../../ui/RangeField";
import { useAccountSettings } from "../accountSettings";

interface Props {
  name:
    | "micGain"
    | "outputVolume"
    | "sonveilAggressiveness"
    | "sonveilAdaptivity"
    | "sonveilReverbSuppression"
    | "sonveilEchoTailSuppression";
  label: string;
  min?: number;
  max?: number;
  step?: number;
  disabled?: boolean;
}

/** A stored setting that is a share of something. */
export function VoiceLevel({ name, min = 0, max = 1, step = 0.05, ...field }: Props) {
  const { settings, change } = useStore(useAccountSettings().voice);
  return (
    <RangeField
      {...{ min, max, step }}
      {...field}
      value={settings[name]}
      format={(value) => `${Math.round(value * 100)}%`}
      onChange={(value) => change(name, value)}
    />
  );
}
