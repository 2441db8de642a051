import type { PeerCertificate, TLSSocket } from 'node:tls';
import { expect, it } from 'vitest';
import { insecureVerificationError } from './selfSigned.ts';

/** The library reports a date before an unknown issuer today; the judgement must not rest on that. */
it.each([
  [{ valid_to: 'Jan  1 00:00:00 2020 GMT' }, 'CERT_HAS_EXPIRED', 'The self-signed certificate has expired.'],
  [
    { valid_from: 'Jan  1 00:00:00 2100 GMT' },
    'CERT_NOT_YET_VALID',
    'The self-signed certificate is not yet valid. Check the system clock.',
  ],
  [{ valid_to: '' }, 'CERT_MISSING', 'The server did not present a certificate.'],
  [{ subjectaltname: 'DNS:other.test' }, 'ERR_TLS_CERT_ALTNAME_INVALID', 'does not match'],
])('refuses a certificate with %j', (fields, code, message) => {
  const valid = { valid_from: 'Jan  1 00:00:00 2020 GMT', valid_to: 'Jan  1 00:00:00 2100 GMT' };
  const socket = {
    authorized: false,
    authorizationError: 'DEPTH_ZERO_SELF_SIGNED_CERT' as unknown as Error,
    // `fields` comes last, so a case spoils one property of an otherwise acceptable certificate.
    // With 'DNS:other.test', both dates pass and the refusal comes from the comparison with
    // 'storage'.
    getPeerCertificate: () => ({ ...valid, subjectaltname: 'DNS:storage', ...fields }) as PeerCertificate,
  };
  const error = insecureVerificationError(socket as unknown as TLSSocket, 'storage');
  expect(error).toMatchObject({ code, message: expect.stringContaining(message) });
});
