/** The service's own words, with its code where they do not name it. */
export function reasonOf({ message, code }: { message: string; code?: string | undefined }): string {
  if (!message) return 'The server gave no reason.';
  const letters = message.replace(/\W/g, '').toLowerCase();
  return code && !letters.includes(code.toLowerCase()) ? `${message} (${code})` : message;
}
