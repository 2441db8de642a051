import { setTimeout as sleep } from 'node:timers/promises';

/**
 * Answers the present moment as ISO text, once the clock shows a second after it: S3 tells times by the second, and what is
 * written from now on is later for it.
 */
export async function nextSecond(): Promise<string> {
  const now = Date.now();
  const next = Math.floor(now / 1000 + 1) * 1000;
  while (Date.now() < next) await sleep(next - Date.now());
  return new Date(now).toISOString();
}
