/*
 * Tells by an error's code whether a disk is full or forbids writing.
 */
import { hasCode } from './awsErrors.ts';

export function isDiskFull(error: unknown): boolean {
  return hasCode(error, 'ENOSPC', 'EDQUOT');
}

export function isWriteForbidden(error: unknown): boolean {
  return hasCode(error, 'EACCES', 'EPERM', 'EROFS');
}
