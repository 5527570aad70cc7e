export function startMediaDiagnostics(): void {}
