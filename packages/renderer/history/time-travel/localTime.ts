const twoDigits = (part: number) => String(part).padStart(2, '0');

/** A moment as a date-and-time field holds it: in local time, to the second. Empty for an invalid one. */
export function toDateTimeLocalValue(moment: Date | string | number): string {
  const time = new Date(moment);
  if (Number.isNaN(time.getTime())) return '';
  const date = [time.getFullYear(), time.getMonth() + 1, time.getDate()].map(twoDigits);
  const clock = [time.getHours(), time.getMinutes(), time.getSeconds()].map(twoDigits);
  return `${date.join('-')}T${clock.join(':')}`;
}

/** The field's value as an ISO text in UTC; empty for an empty or invalid one. */
export function dateTimeLocalToIso(value: string): string {
  const time = new Date(value);
  return Number.isNaN(time.getTime()) ? '' : time.toISOString();
}
