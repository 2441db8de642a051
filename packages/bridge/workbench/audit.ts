import { request } from '../declare.ts';
import type { Answer, Failure } from '../failure.ts';

/** A change that was made, tried or refused. */
export interface AuditEntry {
  id: string;
  timestamp: string;
  profile: string;
  /** The request's channel, or words for it, as in "Schedule security scan". */
  operation: string;
  /** What was changed: a bucket, a key, or the request's channel where neither is known. */
  resource: string;
  status: 'success' | 'failed' | 'blocked';
  detail?: string | undefined;
}

/** Which entries are wanted; all unless something is given. */
export interface AuditQuery {
  /** Words that stand in an entry, in any order. */
  search?: string | undefined;
  status?: AuditEntry['status'] | undefined;
}

export const auditRequests = {
  /** The newest entries first, `limit` of them, and how many there are in all. */
  zavuAuditList: request<AuditQuery & { limit: number }, Answer<{ entries: AuditEntry[]; total: number }>>(
    'zavu:audit:list',
    'reads',
  ),
  /** Writes the wanted entries into a file that the user picks, as a table. */
  zavuAuditExport: request<
    AuditQuery,
    { success: true; filePath: string; count: number } | { success: false; canceled: true } | Failure
  >('zavu:audit:export', 'reads'),
};

/** What an operation is called, as in "Put bucket policy" for "putBucketPolicy". */
export function nameOperation(operation: string): string {
  if (operation.includes(' ')) return operation;
  const words = operation
    .replace(/^(tier4|zavu):/, '')
    .replace(/(?<=[a-z\d])(?=[A-Z])/g, ' ')
    .toLowerCase()
    .split(/[^\p{L}\p{N}]+/u)
    .join(' ');
  return words.charAt(0).toUpperCase() + words.slice(1);
}

/** How a change ended. What is only begun by its request, such as an upload, may still have failed later. */
export function nameOutcome({ operation, status }: Pick<AuditEntry, 'operation' | 'status'>): string {
  if (status === 'failed') return 'Failed';
  if (status === 'blocked') return 'Refused';
  return /(^|:)(start|resume|retry)([A-Z]|$)/.test(operation) ? 'Started' : 'Done';
}
