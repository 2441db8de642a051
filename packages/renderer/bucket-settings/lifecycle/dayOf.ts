/** The day of a date in a rule, as in "2030-01-01": S3 has them begin at midnight UTC, wherever the user is. */
export const dayOf = (date: string) => date.slice(0, 'yyyy-mm-dd'.length);
