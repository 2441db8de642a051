import tls, { type TLSSocket } from 'node:tls';

/** The TLS library's ways to say that nobody known has issued the certificate. */
const tolerated = [
  'DEPTH_ZERO_SELF_SIGNED_CERT',
  'SELF_SIGNED_CERT_IN_CHAIN',
  'UNABLE_TO_VERIFY_LEAF_SIGNATURE',
  'UNABLE_TO_GET_ISSUER_CERT_LOCALLY',
  'UNABLE_TO_GET_ISSUER_CERT',
];

/**
 * Judges a server whose certificate may be self-signed, once the handshake is done: an unknown issuer is forgiven,
 * but nothing else. Answers why the connection must end, or nothing.
 */
export function insecureVerificationError(socket: TLSSocket, host: string): Error | undefined {
  if (socket.authorized) return undefined;
  // A text, whatever its type says.
  const result = socket.authorizationError as unknown as string | null;
  if (!result || !tolerated.includes(result)) {
    return refusal(
      result || 'CERT_REJECTED',
      `TLS certificate rejected (${result || 'unknown'}). “Allow self-signed” only tolerates an untrusted issuer.`,
    );
  }
  const certificate = socket.getPeerCertificate();
  if (!certificate?.valid_to) return refusal('CERT_MISSING', 'The server did not present a certificate.');
  const now = Date.now();
  if (Date.parse(certificate.valid_to) < now) {
    return refusal('CERT_HAS_EXPIRED', 'The self-signed certificate has expired.');
  }
  if (Date.parse(certificate.valid_from) > now) {
    return refusal(
      'CERT_NOT_YET_VALID',
      'The self-signed certificate is not yet valid. Check the system clock.',
    );
  }
  return tls.checkServerIdentity(host, certificate);
}

function refusal(code: string, message: string): Error {
  return Object.assign(new Error(message), { code });
}
