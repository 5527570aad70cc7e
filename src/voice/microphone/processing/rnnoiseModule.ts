const compiled = new Map<string, Promise<WebAssembly.Module>>();
const failedOn = new WeakMap<BaseAudioContext, string>();

/**
 * The denoiser's code, compiled once a page, because the audio thread cannot fetch it. Null when it
 * can't be had; the next audio context tries again.
 */
export async function loadRnnoiseModule(
  ctx: BaseAudioContext,
  url: string,
): Promise<WebAssembly.Module | null> {
  if (failedOn.get(ctx) === url) {
    return null;
  }
  const load = compiled.get(url) ?? compile(url);
  compiled.set(url, load);
  try {
    return await load;
  } catch {
    failedOn.set(ctx, url);
    if (compiled.get(url) === load) {
      compiled.delete(url);
    }
    return null;
  }
}

async function compile(url: string): Promise<WebAssembly.Module> {
  const response = await fetch(url);
  if (!response.ok) {
    throw new Error(`${url}: ${response.status}`);
  }
  // Not while it streams in: that would depend on the content type which the host sends.
  return WebAssembly.compile(await response.arrayBuffer());
}
