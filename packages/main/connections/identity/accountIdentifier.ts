import { createHash } from 'node:crypto';
import type { IdentityParts } from './editInPlaceIdentity.ts';

/**
 * Tells accounts apart in local records, which keep it, without naming an access key. Under a role it stays the same
 * when the keys are renewed. Two compatible servers may have the same key.
 */
export function computeAccountIdentifier({
  endpoint,
  accessKeyId,
  principal,
}: Pick<IdentityParts, 'endpoint' | 'accessKeyId' | 'principal'>): string | undefined {
  if (principal) return shortHash(JSON.stringify([principal.account, principal.arnHash]));
  if (!accessKeyId || endpoint === 'aws') return formerAccountIdentifier(accessKeyId);
  return shortHash(JSON.stringify([endpoint, accessKeyId]));
}

/** What earlier versions made of every session's access key, and this one still does of those of AWS. */
export function formerAccountIdentifier(accessKeyId: string | undefined): string | undefined {
  return accessKeyId ? shortHash(accessKeyId) : undefined;
}

function shortHash(text: string): string {
  return createHash('sha256').update(text).digest('hex').slice(0, 12);
}
