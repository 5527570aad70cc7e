/** What kind of call somebody is offered. */
export function callTypeLabel(callType: string | null | undefined): string {
  if (callType === "video") return "Видеозвонок";
  return callType === "screen" ? "Демонстрация экрана" : "Голосовой звонок";
}
