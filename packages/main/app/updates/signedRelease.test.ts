/*
 * Checks which versions count as newer, and that a record is read only with the public key that
 * belongs to its signature.
 */
import { generateKeyPairSync } from 'node:crypto';
import { expect, it } from 'vitest';
import { isNewer, readSignedRelease, signRelease } from './signedRelease.ts';

// Numbers are compared as numbers: as plain text, 0.10.0 would come before 0.9.0. The last two
// rows fail the pattern of three numbers, so they are refused before any comparison.
it.each([
  ['0.2.0', '0.1.9', true],
  ['0.10.0', '0.9.0', true],
  ['1.0.0', '0.99.99', true],
  ['0.2.0', '0.2.0', false],
  ['0.1.9', '0.2.0', false],
  ['0.9.0', '0.10.0', false],
  ['0.3.0-beta.1', '0.2.0', false],
  ['', '0.2.0', false],
])('offers %j after %s: %j', (version, than, isOffered) => {
  expect(isNewer({ version }, than)).toBe(isOffered);
});

it('reads only what was signed with the private key, and no word of it changed', () => {
  const [makers, others] = [generateKeyPairSync('ed25519'), generateKeyPairSync('ed25519')];
  const release = { version: '0.2.0', platform: 'linux-x64', size: 5, sha256: 'abc' };
  const record = signRelease(release, makers.privateKey);
  expect(readSignedRelease(record, makers.publicKey)).toEqual(release);
  // The first two carry a signature that does not fit the text or the key. A record without a
  // signature, or one that is not JSON, makes the reader throw inside, which it also turns into
  // undefined.
  const forged = [
    record.replace('0.2.0', '0.3.0'),
    signRelease(release, others.privateKey),
    JSON.stringify({ text: JSON.stringify(release), signature: '' }),
    JSON.stringify({ text: JSON.stringify(release) }),
    '<html>Sign in to this network</html>',
  ];
  for (const each of forged) expect(readSignedRelease(each, makers.publicKey), each).toBeUndefined();
});
