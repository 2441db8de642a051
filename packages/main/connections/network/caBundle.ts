import { X509Certificate } from 'node:crypto';
import { readFileSync, type Stats, statSync } from 'node:fs';
import type { CaSummary, CertificateSummary } from '@corvane/bridge/connections/networkSettings.ts';

/** The certificates of a bundle as PEM, and what they are. */
interface CaBundle {
  pems: string[];
  summary: CaSummary;
}

const maxBytes = 1024 * 1024;
const tooLarge = 'The CA bundle is larger than 1 MiB.';

/** Files that were read, for as long as they do not change. */
const loaded = new Map<string, { mtimeMs: number; size: number; bundle: CaBundle }>();

/** Reads and checks a file of CA certificates. The message of a refusal is for the user. */
export function loadCaBundleFile(path: unknown): CaBundle {
  if (typeof path !== 'string' || !path.trim()) throw new Error('A CA bundle path is required.');
  if (/[\0\r\n]/.test(path)) throw new Error('The CA bundle path contains invalid characters.');
  let stats: Stats;
  try {
    stats = statSync(path);
  } catch {
    throw new Error(`The CA bundle file was not found: ${path}`);
  }
  const { mtimeMs, size } = stats;
  if (!stats.isFile()) throw new Error('The CA bundle path is not a regular file.');
  if (size > maxBytes) throw new Error(tooLarge);

  const known = loaded.get(path);
  if (known?.mtimeMs === mtimeMs && known.size === size) return known.bundle;
  const bundle = parseCaBundlePem(readFileSync(path, 'utf8'));
  loaded.set(path, { mtimeMs, size, bundle });
  return bundle;
}

/** Checks PEM text that is to hold CA certificates only. The message of a refusal is for the user. */
export function parseCaBundlePem(text: unknown, now = new Date()): CaBundle {
  if (typeof text !== 'string' || !text.trim()) throw new Error('The CA bundle file is empty.');
  if (Buffer.byteLength(text) > maxBytes) throw new Error(tooLarge);
  if (/-----BEGIN [A-Z ]*PRIVATE KEY-----/.test(text)) {
    throw new Error(
      'The file contains a private key. Choose a file that contains only CA certificates (PEM).',
    );
  }
  const pems = text.match(/-----BEGIN CERTIFICATE-----.+?-----END CERTIFICATE-----/gs);
  if (!pems) {
    throw new Error(
      'No PEM certificates were found. Export the CA certificate as Base-64 (PEM) with BEGIN CERTIFICATE lines.',
    );
  }
  if (pems.length > 500) throw new Error('The CA bundle contains more than 500 certificates.');
  const certificates = pems.map((pem, index) => {
    try {
      return summarize(new X509Certificate(pem), now);
    } catch {
      throw new Error(`Certificate ${index + 1} in the bundle could not be parsed.`);
    }
  });
  return {
    pems,
    summary: {
      certificateCount: pems.length,
      certificates,
      warnings: certificates.flatMap(warningsOf),
    },
  };
}

function summarize(certificate: X509Certificate, now: Date): CertificateSummary {
  const { validFromDate, validToDate } = certificate;
  return {
    subject: onOneLine(certificate.subject),
    issuer: onOneLine(certificate.issuer),
    validFrom: validFromDate.toISOString(),
    validTo: validToDate.toISOString(),
    fingerprint256: certificate.fingerprint256,
    isCa: certificate.ca,
    expired: validToDate < now,
    notYetValid: validFromDate > now,
  };
}

/** A name comes with a line for each of its attributes. */
function onOneLine(name: string | undefined): string {
  return (name ?? '')
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean)
    .join(', ');
}

function warningsOf({
  subject,
  validFrom,
  validTo,
  isCa,
  expired,
  notYetValid,
}: CertificateSummary): string[] {
  const day = (time: string) => time.slice(0, 10);
  return [
    expired && `“${subject}” expired on ${day(validTo)}.`,
    notYetValid && `“${subject}” is not valid until ${day(validFrom)} — check the system clock.`,
    !isCa &&
      `“${subject}” is not a CA certificate. It is trusted only if the server presents exactly this certificate.`,
  ].filter((warning) => warning !== false);
}
