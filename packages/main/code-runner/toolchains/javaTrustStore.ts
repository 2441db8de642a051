import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';

const name = 'trusted.jks';

/**
 * Java reads no PEM files. This writes the certificates of one in Java's own format into the folder of a run, and answers the
 * options that make a program trust them.
 */
export async function trustCertificates(pemFile: string, folder: string): Promise<string[]> {
  const pem = await readFile(pemFile, 'latin1');
  const certificates = pem.matchAll(/-----BEGIN CERTIFICATE-----([^-]+)-----END/g);
  const entries = [...certificates].map(([, base64], index) => [
    number(2),
    text(`certificate-${index}`),
    // When it was added.
    Buffer.alloc(8),
    text('X.509'),
    withLength(Buffer.from(base64!, 'base64')),
  ]);
  const content = [number(0xfeedfeed), number(2), number(entries.length), ...entries.flat()];
  await writeFile(join(folder, name), Buffer.concat(content));
  return [`-Djavax.net.ssl.trustStore=${name}`, '-Djavax.net.ssl.trustStoreType=jks'];
}

function number(value: number): Buffer {
  const bytes = Buffer.alloc(4);
  bytes.writeUInt32BE(value);
  return bytes;
}

function withLength(bytes: Buffer): Buffer {
  return Buffer.concat([number(bytes.length), bytes]);
}

/** The length of a text takes two bytes only. */
function text(value: string): Buffer {
  return withLength(Buffer.from(value)).subarray(2);
}
