import { createHash } from 'node:crypto';
import type { SessionCredentials } from './session.ts';

/** Tells accounts apart in local records without naming the access key; none when nobody is signed in. */
export function computeAccountIdentifier(
  credentials: Pick<SessionCredentials, 'accessKeyId'> | null,
): string | undefined {
  if (!credentials?.accessKeyId) return undefined;
  return createHash('sha256').update(credentials.accessKeyId).digest('hex').slice(0, 12);
}
