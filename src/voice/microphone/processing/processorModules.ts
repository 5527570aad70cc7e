import { AEC_WORKLET_URL, RNNOISE_WORKLET_URL } from "./processorAddresses";

/** True when the context can make echo cancellers. */
export const ensureAecWorklet = loadedOnceAContext(AEC_WORKLET_URL);
/** True when the context can make denoisers. */
export const ensureRnnoiseWorklet = loadedOnceAContext(RNNOISE_WORKLET_URL);

/** A context that failed to load a module isn't asked again; the next one is. */
function loadedOnceAContext(url: string): (ctx: BaseAudioContext) => Promise<boolean> {
  const loads = new WeakMap<BaseAudioContext, Promise<boolean>>();
  return async (ctx) => {
    // Outside a secure page the context has no worklet, whatever its type says.
    const worklet = ctx.audioWorklet as AudioWorklet | undefined;
    if (!worklet || typeof AudioWorkletNode === "undefined") {
      return false;
    }
    let load = loads.get(ctx);
    if (!load) {
      load = addModule(worklet, url).then(
        () => true,
        () => false,
      );
      loads.set(ctx, load);
    }
    return load;
  };
}

async function addModule(worklet: AudioWorklet, url: string): Promise<void> {
  try {
    await worklet.addModule(url);
  } catch {
    // Browsers refuse a script that the host doesn't call one, and the address has no ending to
    // tell the host what it is.
    await addModuleAsText(worklet, url);
  }
}

async function addModuleAsText(worklet: AudioWorklet, url: string): Promise<void> {
  const response = await fetch(url);
  if (!response.ok) {
    throw new Error(`${url}: ${response.status}`);
  }
  const script = new Blob([await response.text()], { type: "text/javascript" });
  const address = URL.createObjectURL(script);
  try {
    await worklet.addModule(address);
  } finally {
    URL.revokeObjectURL(address);
  }
}
