/*
 * Tells a full disk and a forbidden write from other failures by the codes they carry.
 */
import { hasCode } from './awsErrors.ts';

export function isDiskFull(error: unknown): boolean {
  // That of SQLite.
  const { errcode } = (error ?? {}) as { errcode?: unknown };
  return hasCode(error, 'ENOSPC', 'EDQUOT') || errcode === 13;
}

export function isWriteForbidden(error: unknown): boolean {
  return hasCode(error, 'EACCES', 'EPERM', 'EROFS');
}
