/*
 * Builds the voice settings out of small parts that each subscribe to what they need. The audio
 * devices belong to the voice context and are set with its own functions; the other settings sit
 * in the voice store of the account settings and are written by name through `change`. The parts
 * depend on each other only through that store: the tuning mode chosen in one unlocks or reveals
 * controls in others. Controls for push-to-talk appear only where `hasPushToTalk` allows them.
 */
import { useStore } from "zustand";
import { ChoiceField } from "../../ui/forms/ChoiceField";
import type { Choice } from "../../ui/forms/ChoiceField";
import { deviceChoices } from "../../ui/forms/deviceChoices";
import { SettingsCard } from "../../ui/settings/SettingsCard";
import { SwitchRow } from "../../ui/Switch";
import { formatPttKey, hasPushToTalk } from "../../voice/settings/pttKey";
import type {
  AudioTuningMode,
  NoiseSuppressionOption,
} from "../../voice/settings/noiseSuppressionOption";
import { useVoice } from "../../voice/VoiceProvider";
import { useAccountSettings } from "../accountSettings";
import { MicrophoneCheckPanel } from "./MicrophoneCheckPanel";
import { SonveilStatusLine } from "./SonveilStatusLine";
import { VoiceLevel } from "./VoiceLevel";

/**
 * The keys are stored as they are, and "custom" is compared literally in three of the parts below,
 * so renaming it means changing those too.
 */
const TUNING_OPTIONS: readonly Choice<AudioTuningMode>[] = [
  { key: "auto", label: "Автоматическая настройка" },
  { key: "custom", label: "Пользовательский" },
];
/**
 * The tunings further down appear only for the key "sonveil".
 */
const NOISE_SUPPRESSION_OPTIONS: readonly Choice<NoiseSuppressionOption>[] = [
  { key: "sonveil", label: "Sonveil" },
  { key: "basic", label: "Базовое" },
  { key: "off", label: "Отключено" },
];

/**
 * The key row depends on whether push-to-talk is available, not on whether it is switched on, so a
 * key can be assigned beforehand.
 */
export function VoiceCard() {
  return (
    <SettingsCard title="Голос">
      <Devices />
      <Levels />
      <Processing />
      <Switches />
      <SonveilTunings />
      {hasPushToTalk() && <PushToTalkKey />}
      <MicrophoneCheckPanel />
    </SettingsCard>
  );
}

/**
 * The status line sits under the input device because it tells how the sound of the microphone is
 * treated.
 */
function Devices() {
  const inputs = useVoice((voice) => voice.audioInputDevices);
  const outputs = useVoice((voice) => voice.audioOutputDevices);
  // Choosing a device calls the context's setter directly and doesn't pass through `change`,
  // unlike the settings below.
  const { audioInputId, setAudioInputId, audioOutputId, setAudioOutputId } = useVoice();
  return (
    <div className="account-fields">
      <div className="grid gap-8">
        <ChoiceField
          label="Устройство ввода"
          options={deviceChoices(inputs, "Микрофон")}
          value={audioInputId}
          onChoose={setAudioInputId}
        />
        <SonveilStatusLine />
      </div>
      <ChoiceField
        label="Устройство вывода"
        options={deviceChoices(outputs, "Вывод")}
        value={audioOutputId}
        onChoose={setAudioOutputId}
      />
    </div>
  );
}

function Levels() {
  const { audioTuningMode } = useStore(useAccountSettings().voice, ({ settings }) => settings);
  // Any mode but "custom" counts as automatic. The microphone's level then stays visible but
  // locked, with a caption that gives the reason; the output volume can be moved in either mode.
  const isAdvanced = audioTuningMode === "custom";
  return (
    <div className="account-fields">
      <div>
        <VoiceLevel name="micGain" label="Громкость микрофона" max={2} disabled={!isAdvanced} />
        {!isAdvanced && (
          <p className="caption">Автоматическая настройка управляет уровнем микрофона.</p>
        )}
      </div>
      <VoiceLevel name="outputVolume" label="Громкость звука" />
    </div>
  );
}

/**
 * Both choices take effect on the card at once, since the levels and tunings read the same store:
 * picking "custom" unlocks the microphone's level and, together with "sonveil", brings up the
 * tunings.
 */
function Processing() {
  const { settings, change } = useStore(useAccountSettings().voice);
  return (
    <div className="account-fields">
      <ChoiceField
        label="Режим обработки"
        hint={
          settings.audioTuningMode === "custom"
            ? "Продвинутый режим выбора настроек."
            : "Мы сами подберем адаптивные настройки."
        }
        options={TUNING_OPTIONS}
        value={settings.audioTuningMode}
        onChoose={(mode) => change("audioTuningMode", mode)}
      />
      <ChoiceField
        label="Шумоподавление"
        options={NOISE_SUPPRESSION_OPTIONS}
        value={settings.noiseSuppressionModeSetting}
        onChoose={(mode) => change("noiseSuppressionModeSetting", mode)}
      />
    </div>
  );
}

/**
 * Uses the same test for push-to-talk as the card does for the key row, so the switch and the key
 * are either both offered or both absent.
 */
function Switches() {
  const { settings, change } = useStore(useAccountSettings().voice);
  return (
    <>
      <SwitchRow
        label="Эхоподавление"
        note="Подавляет эхо и отражения голоса из колонок."
        isOn={settings.echoCancellation}
        onSwitch={(isOn) => change("echoCancellation", isOn)}
      />
      {hasPushToTalk() && (
        <SwitchRow
          label="Push-to-talk"
          note="Удерживайте клавишу, чтобы говорить."
          isOn={settings.pushToTalk}
          onSwitch={(isOn) => change("pushToTalk", isOn)}
        />
      )}
    </>
  );
}

function SonveilTunings() {
  // Selects a single boolean, so this part redraws when the answer flips and not at every step of
  // a slider. Both conditions are needed: "custom" with "basic" shows nothing, nor does "auto"
  // with "sonveil".
  const canTune = useStore(
    useAccountSettings().voice,
    ({ settings }) =>
      settings.audioTuningMode === "custom" && settings.noiseSuppressionModeSetting === "sonveil",
  );
  // Only hides the sliders; nothing is written, so the tuned values are still in the settings when
  // they appear again.
  if (!canTune) return null;
  // Each name is the setting that its slider changes. All four move in steps of 0.01, and only the
  // aggressiveness is given a lower bound here, 0.5.
  return (
    <div className="account-fields">
      <VoiceLevel
        name="sonveilAggressiveness"
        label="Sonveil: агрессивность"
        min={0.5}
        step={0.01}
      />
      <VoiceLevel name="sonveilAdaptivity" label="Sonveil: адаптивность" step={0.01} />
      <VoiceLevel name="sonveilReverbSuppression" label="Sonveil: реверберация" step={0.01} />
      <VoiceLevel name="sonveilEchoTailSuppression" label="Sonveil: хвост эха" step={0.01} />
    </div>
  );
}

function PushToTalkKey() {
  // Two different things share a name: this `pttKey` is the store that captures a key press, while
  // `settings.pttKey` below is the key that has been assigned.
  const { voice, pttKey } = useAccountSettings();
  const key = useStore(voice, ({ settings }) => settings.pttKey);
  // During a capture only the button's text changes. The key shown beside it comes from the
  // settings and remains the old one until they change.
  const { isCapturing, begin } = useStore(pttKey);
  return (
    <div className="account-actions">
      <p>
        Клавиша: <b>{formatPttKey(key)}</b>
      </p>
      <button type="button" className="btn-ghost btn-small" onClick={begin}>
        {isCapturing ? "Нажмите клавишу..." : "Назначить"}
      </button>
    </div>
  );
}
