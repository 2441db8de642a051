const format = new Intl.DateTimeFormat(undefined, {
  weekday: 'long',
  year: 'numeric',
  month: 'long',
  day: 'numeric',
  hour: 'numeric',
  minute: '2-digit',
  timeZoneName: 'short',
});

/** The end of a lock, written out so that a slip of the keyboard is seen. */
export function formatRetainUntil(date: Date): string {
  return format.format(date);
}
