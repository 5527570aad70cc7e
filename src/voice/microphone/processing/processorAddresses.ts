export const AEC_WORKLET_URL = resolveAssetUrl("worklets/aec-processor");
export const RNNOISE_WORKLET_URL = resolveAssetUrl("worklets/rnnoise-processor");
export const RNNOISE_WASM_URL = resolveAssetUrl("worklets/rnnoise.wasm");

/** Puts a relative path under the place where the client is served. */
function resolveAssetUrl(path: string): string {
  if (!path || /^(https?:\/)?\//i.test(path)) {
    return path;
  }
  return `${import.meta.env.BASE_URL.replace(/\/$/, "")}/${path}`;
}
