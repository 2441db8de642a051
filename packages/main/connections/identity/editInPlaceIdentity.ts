import { createHash } from 'node:crypto';
import type { AuthMode } from '@corvane/bridge/connections/signIn.ts';
import type { Principal } from './principal.ts';

export interface IdentityParts {
  authMode: AuthMode;
  profile?: string | null | undefined;
  /** The origin of a compatible server's endpoint, or "aws". */
  endpoint: string;
  /** Only with access keys: the keys of other sign-ins change while the identity stays. */
  accessKeyId?: string | undefined;
  principal?: Principal | null | undefined;
}

/** Tells one signed-in identity from all others. Work that is resumed after a restart compares it: it never changes form. */
export function editInPlaceIdentityFingerprint(parts: IdentityParts): string {
  const { authMode, profile, endpoint, accessKeyId, principal } = parts;
  const texts = [
    authMode,
    profile ?? '',
    endpoint,
    authMode === 'accessKey' ? (accessKeyId ?? '') : '',
    principal?.account ?? '',
    principal?.arnHash ?? '',
  ];
  return createHash('sha256').update(JSON.stringify(texts)).digest('hex');
}
