const format = new Intl.DateTimeFormat(undefined, { dateStyle: 'medium', timeStyle: 'short' });

/** A moment as the user's country writes it, in local time. */
export function formatDateTime(moment: Date | string | number): string {
  return format.format(new Date(moment));
}
