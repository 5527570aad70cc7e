/** Cheap stand-ins for a spectrum: enough to tell a street from a keyboard. */
export interface SpectralProxies {
  lowRatio: number;
  highRatio: number;
  /** How much the sound jumps from sample to sample. */
  transientRatio: number;
  /** Zero crossings a sample. */
  zcr: number;
}

/** Writes into a record of the caller's, because a new one for every frame would be garbage. */
export function computeSpectralProxies(frame: Float32Array, result: SpectralProxies): void {
  let low = frame[0] ?? 0;
  let previous = low;
  let lowEnergy = 0;
  let highEnergy = 0;
  let differenceEnergy = 0;
  let crossings = 0;
  for (let index = 0; index < frame.length; index++) {
    const sample = frame[index]!;
    low += 0.12 * (sample - low);
    const high = sample - low;
    const difference = sample - previous;
    lowEnergy += low * low;
    highEnergy += high * high;
    differenceEnergy += difference * difference;
    if (sample >= 0 !== previous >= 0) {
      crossings++;
    }
    previous = sample;
  }
  const total = Math.max(0.000001, lowEnergy + highEnergy);
  result.lowRatio = lowEnergy / total;
  result.highRatio = highEnergy / total;
  result.transientRatio = differenceEnergy / total;
  result.zcr = frame.length ? crossings / frame.length : 0;
}
