import { X509Certificate } from 'node:crypto';
import tls from 'node:tls';

/** Public roots that left the trust stores after keys under one of them leaked, by their SHA-256 fingerprint. */
const distrustedRoots = new Map([
  ['86A1ECBA089C4A8D3BBE2734C612BA341D813E043CF9E8A862CD5C57A36BBE6B', 'emSign ECC Root CA - G3'],
  ['125609AA301DA0A249B97A8239CB6A34216F44DCAC9F3954B14292F2E8C8608F', 'emSign Root CA - C1'],
  ['BC4D809B15189D78DB3E1D8CF4F9726A795DA1643CA5F1358E1DDB0EDC0D7EB3', 'emSign ECC Root CA - C3'],
]);

export interface HardeningResult {
  /** The names of the roots that were taken out. */
  removed: string[];
  /** False when this runtime's trust list could not be replaced. */
  supported: boolean;
}

/** The part of the TLS module that lists and replaces the certificates trusted by default. */
export type TrustStore = Pick<typeof tls, 'getCACertificates' | 'setDefaultCACertificates'>;

/**
 * Takes the distrusted roots out of the trust store of this thread, but for those that the user added. It never
 * fails: then the store stays as the runtime made it.
 */
export function hardenDefaultTrustStore(store: TrustStore = tls): HardeningResult {
  try {
    const added = new Set(store.getCACertificates('extra'));
    const removed: string[] = [];
    const trusted = store.getCACertificates('default').filter((certificate) => {
      const name = added.has(certificate) ? undefined : distrustedRootName(certificate);
      if (name) removed.push(name);
      return !name;
    });
    if (removed.length > 0) store.setDefaultCACertificates(trusted);
    return { removed, supported: true };
  } catch {
    return { removed: [], supported: false };
  }
}

function distrustedRootName(pem: string): string | undefined {
  try {
    return distrustedRoots.get(new X509Certificate(pem).fingerprint256.replaceAll(':', ''));
  } catch {
    return undefined;
  }
}
