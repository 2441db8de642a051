/** A failure of this program's own, with a code for what depends on the reason. The message is for the user. */
export function codedError(code: string, message: string): Error {
  return Object.assign(new Error(message), { code });
}
