import type { RestoreQueueEntry } from './transferList.ts';

/** S3 takes no longer than that, in milliseconds. Nobody tells when it has finished. */
const longest = 48 * 60 * 60 * 1000;

/** Whether S3 may still be at it. */
export function isRestoring({ status, updatedAt }: Pick<RestoreQueueEntry, 'status' | 'updatedAt'>): boolean {
  return status === 'initiated' && Date.now() - Date.parse(updatedAt) < longest;
}
