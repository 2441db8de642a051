import { X509Certificate } from 'node:crypto';
import tls from 'node:tls';

/** Public roots that left the trust stores after keys under one of them leaked, by their SHA-256 fingerprint. */
const distrustedRoots = new Map([
  ['86A1ECBA089C4A8D3BBE2734C612BA341D813E043CF9E8A862CD5C57A36BBE6B', 'emSign ECC Root CA - G3'],
  ['125609AA301DA0A249B97A8239CB6A34216F44DCAC9F3954B14292F2E8C8608F', 'emSign Root CA - C1'],
  ['BC4D809B15189D78DB3E1D8CF4F9726A795DA1643CA5F1358E1DDB0EDC0D7EB3', 'emSign ECC Root CA - C3'],
]);

/** The part of the TLS module that lists the certificates trusted by default. */
export type TrustList = Pick<typeof tls, 'getCACertificates'>;

/** Parsing a certificate takes a while, and the lists hold the same ones each time. */
const verdicts = new Map<string, string | undefined>();

/** The name of a root that is not to be trusted any more; nothing for every other certificate. */
export function distrustedRootName(pem: string): string | undefined {
  if (verdicts.has(pem)) return verdicts.get(pem);
  let name: string | undefined;
  try {
    name = distrustedRoots.get(new X509Certificate(pem).fingerprint256.replaceAll(':', ''));
  } catch {
    // What cannot be parsed is none of them.
  }
  if (verdicts.size < 4096) verdicts.set(pem, name);
  return name;
}

/** The list without the distrusted roots, except those to keep. */
export function withoutDistrustedRoots(pems: readonly string[], keep: readonly string[] = []): string[] {
  const kept = new Set(keep);
  return pems.filter((pem) => kept.has(pem) || !distrustedRootName(pem));
}

/** The certificates trusted by default, without the distrusted roots that the user has not added. */
export function defaultTrustedCertificates(store: TrustList = tls): string[] {
  try {
    return withoutDistrustedRoots(store.getCACertificates('default'), store.getCACertificates('extra'));
  } catch {
    return withoutDistrustedRoots(tls.rootCertificates);
  }
}
