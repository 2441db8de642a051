/** Whether a legal hold, or a retention that has not ended, keeps a version from being deleted. */
export function isLocked(legalHold: string | undefined, retainUntil = ''): boolean {
  return legalHold === 'ON' || Date.parse(retainUntil) > Date.now();
}
