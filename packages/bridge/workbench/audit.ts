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

/** What the first part of a channel is about, where its own words do not say it. */
const areas: Record<string, string> = {
  cloudFront: 'CloudFront',
  cloudFrontDoctor: 'S3 site doctor',
  lambdaBuilder: 'Lambda',
  mrap: 'Multi-Region Access Point',
  pii: 'Security scan',
};

/** Words that are not written in small letters. */
const spellings: Record<string, string> = {
  acl: 'ACL',
  acls: 'ACLs',
  cors: 'CORS',
  html: 'HTML',
  s3: 'S3',
  url: 'URL',
};

/** What an operation is called, as in "Put bucket policy" for "putBucketPolicy", or "CloudFront: delete distribution". */
export function nameOperation(operation: string): string {
  if (operation.includes(' ')) return operation;
  const [first = '', ...rest] = operation.replace(/^(mirelo|tier4|zavu):/, '').split(':');
  const words = wordsOf(first);
  return [areas[first] ?? words.charAt(0).toUpperCase() + words.slice(1), ...rest.map(wordsOf)].join(': ');
}

function wordsOf(name: string): string {
  return name
    .split(/(?<=[a-z\d])(?=[A-Z])|(?<=[A-Z])(?=[A-Z][a-z])|[^\p{L}\p{N}]+/u)
    .map((word) => spellings[word.toLowerCase()] ?? word.toLowerCase())
    .join(' ');
}

/** How a change ended. What is only begun by its request, such as an upload, may still have failed later. */
export function nameOutcome({ operation, status }: Pick<AuditEntry, 'operation' | 'status'>): string {
  if (status === 'failed') return 'Failed';
  if (status === 'blocked') return 'Refused';
  return /(^|:)(start|resume|retry)([A-Z]|$)/.test(operation) ? 'Started' : 'Done';
}
