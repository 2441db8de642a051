/*
 * Makes certificates by running `openssl` twice in a temporary folder: first for a new key and a
 * signing request, then to sign that request with the issuer's key or its own. The result is read
 * into memory before the folder goes, so a returned certificate can serve as the `issuer` of the
 * next.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

/** A certificate with its private key, both as PEM. */
export interface Certificate {
  cert: string;
  key: string;
}

export interface CertificateOptions {
  name: string;
  /** The DNS names that it holds for. */
  hosts?: readonly string[];
  /** Who signs it; it signs itself unless given. */
  issuer?: Certificate;
  /** Whether it may sign others. */
  ca?: boolean;
  /** Days from now; they may lie in the past. */
  validFrom?: number;
  validUntil?: number;
}

/** Makes a certificate with the `openssl` program. */
export function makeCertificate(options: CertificateOptions): Certificate {
  const { name, hosts = [], issuer, ca = false, validFrom = -1, validUntil = 30 } = options;
  const folder = mkdtempSync(join(tmpdir(), 'certificate-'));
  // The configuration and the arguments use relative file names, which hold because each call runs
  // in this folder.
  const openssl = (...args: string[]) => execFileSync('openssl', args, { cwd: folder, stdio: 'pipe' });
  // Gives the form that `openssl ca` takes: 2030-01-02T03:04:05.678Z becomes 20300102030405Z.
  const date = (days: number) =>
    `${new Date(Date.now() + days * 86_400_000).toISOString().replace(/\D/g, '').slice(0, 14)}Z`;
  try {
    // `openssl ca` needs its database file to exist, even if empty.
    writeFileSync(join(folder, 'index'), '');
    writeFileSync(
      join(folder, 'config'),
      `[req]
distinguished_name = any
[ca]
default_ca = signing
[signing]
database = index
new_certs_dir = .
default_md = sha256
rand_serial = yes
policy = any
[any]
commonName = supplied
[extensions]
basicConstraints = critical, CA:${ca}
subjectKeyIdentifier = hash
${hosts.length > 0 ? `subjectAltName = ${hosts.map((host) => `DNS:${host}`).join()}` : ''}`,
    );
    const config = ['-config', 'config', '-batch'];
    const newKey = ['-newkey', 'ec', '-pkeyopt', 'ec_paramgen_curve:P-256', '-nodes', '-keyout', 'key'];
    // The request carries just the name and the public key; host names and the CA flag are added
    // from the `extensions` section at signing.
    openssl('req', ...config, '-new', ...newKey, '-subj', `/CN=${name}`, '-out', 'request');
    if (issuer) {
      writeFileSync(join(folder, 'issuer'), issuer.cert);
      writeFileSync(join(folder, 'issuer-key'), issuer.key);
    }
    const signer = issuer ? ['-cert', 'issuer', '-keyfile', 'issuer-key'] : ['-selfsign', '-keyfile', 'key'];
    const period = ['-startdate', date(validFrom), '-enddate', date(validUntil)];
    const output = ['-extensions', 'extensions', '-notext', '-in', 'request', '-out', 'cert'];
    openssl('ca', ...config, ...signer, ...period, ...output);
    const read = (file: string) => readFileSync(join(folder, file), 'utf8');
    return { cert: read('cert'), key: read('key') };
  } finally {
    // Removes the private keys from the disk, also when `openssl` fails.
    rmSync(folder, { recursive: true, force: true });
  }
}
