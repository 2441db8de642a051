const format = new Intl.DateTimeFormat(undefined, { dateStyle: 'medium', timeStyle: 'short' });

/** A moment as the user's country writes it, in local time. */
export function formatDateTime(moment: Date | string | number): string {
  return format.format(new Date(moment));
}

const timeFormat = new Intl.DateTimeFormat(undefined, { timeStyle: 'short' });

/** The time of a moment that is hours away at most. */
export function formatTime(moment: number): string {
  return timeFormat.format(moment);
}

const exactFormat = new Intl.DateTimeFormat(undefined, { dateStyle: 'medium', timeStyle: 'medium' });

/** A moment with its seconds, where several may lie within a minute; "—" for an unknown one. */
export function formatExactTime(moment: string | undefined): string {
  return moment ? exactFormat.format(new Date(moment)) : '—';
}

const secondsFormat = new Intl.DateTimeFormat(undefined, { timeStyle: 'medium' });

/** The time of a moment with its seconds. */
export function formatTimeOfDay(moment: number): string {
  return secondsFormat.format(moment);
}
