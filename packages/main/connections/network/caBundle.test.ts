import { mkdtempSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { rootCertificates } from 'node:tls';
import { afterAll, expect, it } from 'vitest';
import { loadCaBundleFile, parseCaBundlePem } from './caBundle.ts';

/** A server's certificate, signed by itself, for the years 2002 to 2126. */
const ofServer = `-----BEGIN CERTIFICATE-----
MIIBeTCCASCgAwIBAgIULOPHg8RgGThAEL6A41FAUyxOaHYwCgYIKoZIzj0EAwIw
FzEVMBMGA1UEAwwMc3RvcmFnZS50ZXN0MCAXDTAyMDUxMDA2NDQ1N1oYDzIxMjYx
MjA2MDY0NDU3WjAXMRUwEwYDVQQDDAxzdG9yYWdlLnRlc3QwWTATBgcqhkjOPQIB
BggqhkjOPQMBBwNCAATQZ7Yzf0G1xaoox5YCnTkiG1n/rKXhE0kQRUKHYVVu9cF6
BkiOPuDSI6o0o0NSFc423YbGyGFOCWS+9JD4UYHoo0gwRjAMBgNVHRMBAf8EAjAA
MB0GA1UdDgQWBBSVBC5GIfigk5JFOyuQ6jpdVr3lnzAXBgNVHREEEDAOggxzdG9y
YWdlLnRlc3QwCgYIKoZIzj0EAwIDRwAwRAIgAZwuQpId/VnAURWRTk4SMscYtLB7
maC7nnuVGI6CEcYCIFrYDsKEEKzDeO5XX0h8+Yo4JRPPj/wqQtwmjhxd+NTE
-----END CERTIFICATE-----`;
const [root, otherRoot] = rootCertificates as [string, string];

const folder = mkdtempSync(join(tmpdir(), 'ca-bundle-'));
afterAll(() => rmSync(folder, { recursive: true }));

it('tells what the certificates are, in their order, and what may be wrong with them', () => {
  const { pems, summary } = parseCaBundlePem(`a comment\n${ofServer}\r\n\n${root}`, new Date('2200-01-01'));
  expect(pems).toEqual([ofServer, root]);
  expect(summary).toMatchObject({ certificateCount: 2, certificates: [{ isCa: false }, { isCa: true }] });
  expect(summary.certificates[0]).toMatchObject({
    subject: 'CN=storage.test',
    issuer: 'CN=storage.test',
    fingerprint256: expect.stringMatching(/^([\dA-F]{2}:){31}[\dA-F]{2}$/),
    expired: true,
    notYetValid: false,
  });
  expect(summary.warnings).toEqual([
    expect.stringMatching(/^“CN=storage.test” expired on 2126-\d\d-\d\d\.$/),
    '“CN=storage.test” is not a CA certificate. It is trusted only if the server presents exactly this certificate.',
    expect.stringMatching(/^“C=[^\n]+, [^\n]+” expired on \d{4}-\d\d-\d\d\.$/),
  ]);
  expect(parseCaBundlePem(root, new Date('1990-01-01')).summary.warnings).toEqual([
    expect.stringMatching(/” is not valid until \d{4}-\d\d-\d\d — check the system clock\.$/),
  ]);
});

it.each([
  ['nothing', ' \n', 'The CA bundle file is empty.'],
  ['too much', `${root}\n`.padEnd(1024 * 1024 + 1, 'é'), 'The CA bundle is larger than 1 MiB.'],
  [
    'a private key',
    `${root}\n-----BEGIN ENCRYPTED PRIVATE KEY-----\nMIIE`,
    'The file contains a private key. Choose a file that contains only CA certificates (PEM).',
  ],
  [
    'no certificate',
    'Company CA',
    'No PEM certificates were found. Export the CA certificate as Base-64 (PEM) with BEGIN CERTIFICATE lines.',
  ],
  [
    'too many',
    '-----BEGIN CERTIFICATE-----\n-----END CERTIFICATE-----\n'.repeat(501),
    'The CA bundle contains more than 500 certificates.',
  ],
  [
    'a damaged one',
    `${root}\n${otherRoot.replace('MII', 'XXX')}`,
    'Certificate 2 in the bundle could not be parsed.',
  ],
])('refuses a bundle with %s', (_, text, message) => {
  expect(() => parseCaBundlePem(text)).toThrow(message);
});

it('reads a file again only when it has changed', () => {
  const path = join(folder, 'ca.pem');
  writeFileSync(path, root);
  const first = loadCaBundleFile(path);
  expect(loadCaBundleFile(path)).toBe(first);
  writeFileSync(path, otherRoot);
  utimesSync(path, 1, 1);
  expect(loadCaBundleFile(path).pems).toEqual([otherRoot]);
});

it.each([
  ['', 'A CA bundle path is required.'],
  [undefined, 'A CA bundle path is required.'],
  ['/ca\n.pem', 'The CA bundle path contains invalid characters.'],
  [join(folder, 'missing.pem'), `The CA bundle file was not found: ${join(folder, 'missing.pem')}`],
  [folder, 'The CA bundle path is not a regular file.'],
])('refuses the path %j', (path, message) => expect(() => loadCaBundleFile(path)).toThrow(message));
