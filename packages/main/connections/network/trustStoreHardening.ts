import tls from 'node:tls';
import { distrustedRootName, type TrustList, withoutDistrustedRoots } from './distrustedRoots.ts';

interface HardeningResult {
  /** The names of the roots that were taken out. */
  removed: string[];
  /** False when this runtime's trust list could not be replaced. */
  supported: boolean;
}

/** The part of the TLS module that lists and replaces the certificates trusted by default. */
export type TrustStore = TrustList & Pick<typeof tls, 'setDefaultCACertificates'>;

/**
 * Takes the distrusted roots out of the trust store of this thread, but for those that the user added. It never
 * fails: then the store stays as the runtime made it.
 */
export function hardenDefaultTrustStore(store: TrustStore = tls): HardeningResult {
  try {
    const before = store.getCACertificates('default');
    const trusted = withoutDistrustedRoots(before, store.getCACertificates('extra'));
    const left = new Set(trusted);
    const removed = before.flatMap((pem) => (left.has(pem) ? [] : (distrustedRootName(pem) ?? [])));
    if (removed.length > 0) store.setDefaultCACertificates(trusted);
    return { removed, supported: true };
  } catch {
    return { removed: [], supported: false };
  }
}
