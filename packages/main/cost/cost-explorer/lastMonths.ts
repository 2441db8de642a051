const usualMonths = 6;
const mostMonths = 13;

/** The calendar months up to this one, in UTC. The end is the first day after them, as Cost Explorer reads it. */
export function lastNMonthsRange(months: unknown, now = new Date()): { Start: string; End: string } {
  const wanted = typeof months === 'number' && Number.isFinite(months) ? Math.floor(months) : usualMonths;
  const count = Math.min(Math.max(wanted, 1), mostMonths);
  const firstOf = (offset: number) =>
    toIsoDate(new Date(Date.UTC(now.getUTCFullYear(), now.getUTCMonth() + offset)));
  return { Start: firstOf(1 - count), End: firstOf(1) };
}

/** The day in UTC, as in "2026-12-24". */
export function toIsoDate(time: Date): string {
  return time.toISOString().slice(0, 10);
}
