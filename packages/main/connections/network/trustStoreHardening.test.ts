import { rootCertificates } from 'node:tls';
import { expect, it } from 'vitest';
import { defaultTrustedCertificates } from './distrustedRoots.ts';
import { hardenDefaultTrustStore, type TrustStore } from './trustStoreHardening.ts';

/** A distrusted root, as runtimes once shipped it. */
const distrusted = `-----BEGIN CERTIFICATE-----
MIICKzCCAbGgAwIBAgIKe3G2gla4EnycqDAKBggqhkjOPQQDAzBaMQswCQYDVQQG
EwJVUzETMBEGA1UECxMKZW1TaWduIFBLSTEUMBIGA1UEChMLZU11ZGhyYSBJbmMx
IDAeBgNVBAMTF2VtU2lnbiBFQ0MgUm9vdCBDQSAtIEMzMB4XDTE4MDIxODE4MzAw
MFoXDTQzMDIxODE4MzAwMFowWjELMAkGA1UEBhMCVVMxEzARBgNVBAsTCmVtU2ln
biBQS0kxFDASBgNVBAoTC2VNdWRocmEgSW5jMSAwHgYDVQQDExdlbVNpZ24gRUND
IFJvb3QgQ0EgLSBDMzB2MBAGByqGSM49AgEGBSuBBAAiA2IABP2lYa57JhAd6bci
MK4G9IGzsUJxlTm801Ljr6/58pc1kjZGDoeVjbk5Wum739D+yAdBPLtVb4Ojavti
sIGJAnB9SMVK4+kiVCJNk7tCDK93nCOmfddhEc5lx/h//vXyqaNCMEAwHQYDVR0O
BBYEFPtaSNCAIEDyqOkAB2kZd6fmw/TPMA4GA1UdDwEB/wQEAwIBBjAPBgNVHRMB
Af8EBTADAQH/MAoGCCqGSM49BAMDA2gAMGUCMQC02C8Cif22TGK6Q04ThHK1rt0c
3ta13FaPWEBaLd4gTCKDypOofu4SQMfWh0/434UCMBwUZOR8loMRnLDRWmFLpg9J
0wD8ofzkpf9/rdcw0Md3f76BB1UwUCAU9Vc4CqgxUQ==
-----END CERTIFICATE-----`;

/** A trust store that holds the distrusted root among others, and what the user has added. */
function trustStore(added: string[]): TrustStore & { trusted: readonly unknown[] } {
  // One root to keep, one to remove, and an entry that cannot be parsed, which must neither cause
  // a failure nor be dropped.
  return {
    trusted: [rootCertificates[0], distrusted, 'not a certificate'],
    getCACertificates(kind) {
      return (kind === 'extra' ? added : this.trusted) as string[];
    },
    setDefaultCACertificates(trusted) {
      this.trusted = trusted;
    },
  };
}

it('takes a distrusted root out and leaves the others', () => {
  const store = trustStore([]);
  expect(hardenDefaultTrustStore(store)).toEqual({ removed: ['emSign ECC Root CA - C3'], supported: true });
  expect(store.trusted).toEqual([rootCertificates[0], 'not a certificate']);
});

it('leaves a root that the user added', () => {
  // The root is now in both lists, 'default' and 'extra'. Being in 'extra' protects it, so all
  // three entries stay.
  const store = trustStore([distrusted]);
  expect(hardenDefaultTrustStore(store)).toEqual({ removed: [], supported: true });
  expect(store.trusted).toHaveLength(3);
});

it('lists what is trusted in the same way', () => {
  expect(defaultTrustedCertificates(trustStore([]))).toEqual([rootCertificates[0], 'not a certificate']);
  expect(defaultTrustedCertificates(trustStore([distrusted]))).toHaveLength(3);
  // Without `getCACertificates`, the list falls back to the root certificates that come with
  // Node.js.
  expect(defaultTrustedCertificates({} as TrustStore)).toEqual(rootCertificates);
});

it('says so when the runtime has no such store', () => {
  // Calling the absent method throws, and the `catch` turns that into `supported: false` instead
  // of an error at startup.
  expect(hardenDefaultTrustStore({} as TrustStore)).toEqual({ removed: [], supported: false });
});
