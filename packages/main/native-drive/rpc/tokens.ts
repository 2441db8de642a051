import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto';
import { mkdirSync, renameSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';

/** Proves for this run of the program that a component is its own. */
export const newDriveToken = () => randomBytes(32).toString('hex');

/** The token of one drive alone. */
export function driveScopedToken(launchToken: string, driveId: string): string {
  return createHmac('sha256', launchToken).update(`corvane-drive:${driveId}`).digest('hex');
}

export function isSameToken(one: string, other: string): boolean {
  const [a, b] = [Buffer.from(one), Buffer.from(other)];
  return a.length > 0 && a.length === b.length && timingSafeEqual(a, b);
}

/** Leaves the token where only the user's own programs read it. Nobody ever finds a part of it. */
export function writeTokenFile(path: string, token: string): void {
  mkdirSync(dirname(path), { recursive: true, mode: 0o700 });
  const temporary = `${path}.${process.pid}.tmp`;
  writeFileSync(temporary, token, { mode: 0o600 });
  renameSync(temporary, path);
}
