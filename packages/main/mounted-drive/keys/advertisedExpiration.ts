/** In milliseconds. */
const longestLifetime = 15 * 60_000;
const margin = 60_000;

/**
 * When rclone is told that its keys expire, in milliseconds. It asks again five minutes before that, and so soon hears of keys
 * that were renewed.
 */
export function advertisedExpiration(expiresAt: number | undefined, now: number): number {
  const latest = now + longestLifetime;
  if (!expiresAt || !Number.isFinite(expiresAt)) return latest;
  return Math.max(Math.min(latest, expiresAt - margin), Math.min(expiresAt, now));
}
