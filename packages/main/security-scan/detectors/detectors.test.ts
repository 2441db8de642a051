/*
 * Runs all detectors over short texts and compares category, byte position and masked evidence,
 * then feeds them texts that merely resemble secrets or personal data and must give nothing.
 * Further tests cover the filter for low severity, the time that long repetitive lines take, and
 * which objects are worth scanning by key and type.
 */
import { expect, test } from 'vitest';
import { testSecrets } from '../testSecrets.ts';
import { isScannableObject } from './isScannableObject.ts';
import { maskSecret } from './masking.ts';
import { runAllDetectors } from './runAllDetectors.ts';

const { accessKey, secretKey, gitHubToken, slackToken, webToken, pem } = testSecrets;

const find = (text: string, includeLowSeverity = true) =>
  runAllDetectors(Buffer.from(text), 0, { includeLowSeverity }).map(
    ({ category, position, evidence }) => `${category} ${position} ${evidence}`,
  );

// For a labelled key the position is where the key itself begins: `aws_secret_access_key` and a
// space are 22 characters. For a password it is where the label begins, hence 0. Masks count
// letters, not bytes: the six umlauts take twelve bytes but give six stars.
test.each([
  [accessKey, 'secret_aws_access_key 0 ', maskSecret(accessKey)],
  [`aws_secret_access_key ${secretKey}`, 'secret_aws_secret_key 22 ', maskSecret(secretKey)],
  // Right behind the name, whose letters could belong to a key.
  [`S3_SECRET_ACCESS_KEY=${secretKey}`, 'secret_aws_secret_key 21 ', maskSecret(secretKey)],
  [`SecretAccessKey=${secretKey}`, 'secret_aws_secret_key 16 ', maskSecret(secretKey)],
  [`{"SecretAccessKey":"${secretKey}"}`, 'secret_aws_secret_key 20 ', maskSecret(secretKey)],
  [`(${gitHubToken})`, 'secret_github_token 1 ', maskSecret(gitHubToken)],
  [slackToken, 'secret_slack_token 0 ', maskSecret(slackToken)],
  [`Bearer ${webToken}`, 'secret_jwt 7 ', maskSecret(webToken)],
  [`x.-${webToken}-`, 'secret_jwt 3 ', maskSecret(webToken)],
  [pem, 'secret_private_key 0 ', pem],
  ['SSN 123-45-6789', 'pii_ssn 4 ', 'XXX-XX-6789'],
  ['4111 1111 1111 1111', 'pii_credit_card 0 ', '****-****-****-1111'],
  ['Password = "Sommer2026"', 'secret_generic_password 0 ', '**********'],
  ["pwd:'äöüäöü'", 'secret_generic_password 0 ', '******'],
  ['<ada.l@mail.test.org>', 'pii_email 1 ', 'a***@mail.test.org'],
  ['a1@one.org,b2@two.org', 'pii_email 0 ', 'a***@one.org', 'pii_email 11 b***@two.org'],
  ['+1 206.555.0100', 'pii_phone 0 ', '***-***-0100'],
  ['from 172.32.0.1', 'pii_ipv4 5 ', '172.32.0.1'],
  // Positions count bytes.
  [`🔑é ${accessKey}`, 'secret_aws_access_key 7 ', maskSecret(accessKey)],
])('finds in %j: %s', (text, place, evidence, ...more) => {
  // The list is compared as a whole, so a hit too many fails as well; `more` holds the hits after
  // the first.
  expect(find(text)).toEqual([place + evidence, ...more]);
});

// Near misses. The secret key has no name near it, or one 200 spaces away. The first card number
// has a Luhn sum of 31, where the valid one ending in 1 has 30.
test.each([
  `AK${'IA'}IOSFODNN7EXAMPLE`,
  `a hash of some kind: ${secretKey}`,
  `aws secret ${' '.repeat(200)}${secretKey}`,
  '000-12-3456, 666-12-3456, 912-12-3456, 123-00-3456, 123-45-0000, 123456789',
  '4111 1111 1111 1112 and 4111  1111  1111  1111, 41111111111111111111',
  'password="five5" password="with space" password="example1"',
  'ada@example.com',
  '(206)5550100',
  '10.1.2.3 172.20.0.1 192.168.1.1 169.254.0.1 0.1.2.3 224.0.0.1 999.1.1.1',
])('finds nothing in %j', (text) => expect(find(text)).toEqual([]));

test('leaves out what is of low severity when asked to', () => {
  // The three left out take 13, 13 and 11 characters with their spaces, and the position still
  // counts from the start of the text: 37.
  expect(find('ada@mail.org 206-555-0100 172.32.0.1 123-45-6789', false)).toEqual(['pii_ssn 37 XXX-XX-6789']);
});

// Each is made to lead one of the patterns through the same text again and again.
test.each([
  'abcdefgh',
  '-eyJaaaaaa',
  '.eyJaaaaaa',
  'pwd   ',
  'a.b@c.',
  'xoxb-',
  '1 ',
  `gh${'p_'}a`,
  'aws_secret/',
])('a long line of %j takes no longer than short ones', (piece) => {
  // One mebibyte. Where the length of a piece does not divide it, `repeat` drops the fraction: ten
  // characters fit 104857 times.
  const size = 1 << 20;
  const line = Buffer.from(piece.repeat(size / piece.length));
  // What this thread works, however busy the computer is.
  const start = process.threadCpuUsage();
  runAllDetectors(line);
  // The times are in microseconds, so the bound below is five seconds of computing.
  const { user } = process.threadCpuUsage(start);
  // Were it to grow with the square, it would be minutes.
  expect(user).toBeLessThan(5_000_000);
});

test.each([
  ['a/notes.TXT', undefined, true],
  ['Dockerfile', undefined, true],
  ['.env', undefined, true],
  ['app.properties', undefined, true],
  ['photo.jpeg', undefined, false],
  ['all.tar.gz', undefined, false],
  ['notes.txt', 'image/png', false],
  ['.env', 'application/octet-stream', true],
  ['photo.jpeg', 'application/octet-stream', false],
  ['photo.jpeg', 'Text/plain; charset=utf-8', true],
  ['data.json', 'application/vnd.custom', true],
])('%s of type %s is worth a look: %s', (key, type, expected) => {
  expect(isScannableObject(key, type)).toBe(expected);
});
