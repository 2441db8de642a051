/** Codes of errors that have none. */
const placeholders = ['Error', 'UnknownError'];

/** The service's own words, with its code where they do not name it. */
export function reasonOf({ message, code }: { message: string; code?: string | undefined }): string {
  if (!message) return 'The server gave no reason.';
  if (!code || placeholders.includes(code)) return message;
  const letters = message.replace(/\W/g, '').toLowerCase();
  return letters.includes(code.toLowerCase()) ? message : `${message} (${code})`;
}
