/** Minutes and seconds: 0:07, 12:30, 60:00. */
export function formatDuration(seconds: number | null | undefined): string {
  // Unknown, NaN and negative lengths give 0:00; 750.9 gives 12:30.
  const whole = Math.max(0, Math.floor(seconds || 0));
  return `${Math.floor(whole / 60)}:${String(whole % 60).padStart(2, "0")}`;
}
