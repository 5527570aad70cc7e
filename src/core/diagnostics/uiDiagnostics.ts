export function startUiDiagnostics(): void {}
