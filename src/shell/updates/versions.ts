function parseVersionParts(version: string): number[] {
  return version.split(/\D+/).filter(Boolean).map(Number);
}

/** 1 when the left version is the newer one, -1 when it is the older one; a missing part counts as 0. */
export function compareVersions(left: string, right: string): -1 | 0 | 1 {
  const leftParts = parseVersionParts(left);
  const rightParts = parseVersionParts(right);
  for (let place = 0; place < Math.max(leftParts.length, rightParts.length); place += 1) {
    const difference = (leftParts[place] ?? 0) - (rightParts[place] ?? 0);
    if (difference !== 0) {
      return difference > 0 ? 1 : -1;
    }
  }
  return 0;
}

interface Version {
  version: string;
  versionCode: number;
}

/** The codes decide; where one is missing or both are equal, the names do. */
export function hasNewerAndroidRelease(current: Version | null, latest: Version | null): boolean {
  if (!current || !latest) {
    return false;
  }
  const codesDecide =
    current.versionCode > 0 && latest.versionCode > 0 && current.versionCode !== latest.versionCode;
  return codesDecide
    ? latest.versionCode > current.versionCode
    : compareVersions(latest.version, current.version) === 1;
}
