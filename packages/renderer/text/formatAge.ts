/** In seconds, from the shortest. */
const units = [
  [60, 'm'],
  [60 * 60, 'h'],
  [24 * 60 * 60, 'd'],
] as const;

/** How long ago a moment was, as in "3m ago"; both in milliseconds since 1970. */
export function formatAge(moment: number, now = Date.now()): string {
  const seconds = Math.max(0, Math.floor((now - moment) / 1000));
  if (seconds < 45) return `${seconds}s ago`;
  const [length, unit] = units.findLast(([length]) => seconds >= length) ?? units[0];
  return `${Math.max(1, Math.floor(seconds / length))}${unit} ago`;
}
