/** Says why a program could not be started, by the system's name for the reason. */
export function whyNotStarted(program: string, code: string | number | null): string {
  return code === 'ENOENT'
    ? `${program} was not found. Install it first.`
    : `${program} could not be started (${code})`;
}
