import { GetObjectCommand, S3Client } from '@aws-sdk/client-s3';
import { getSignedUrl } from '@aws-sdk/s3-request-presigner';
import { describe, expect, test } from 'vitest';
import { OutputRedaction } from './outputRedaction.ts';

const accessKeyId = 'ASIAIOSFODNN7EXAMPLE';
const secretAccessKey = 'wJalrXUtnFEMI/K7MDENG+bPxRfiCYEXAMPLEKEY';
const sessionToken = `IQoJb3JpZ2luX2VjEJ/aB3+x9${'Zx7/q'.repeat(150)}Last8Chr`;
const keys = { accessKeyId, secretAccessKey, sessionToken };
const base64 = (text: string) => Buffer.from(text).toString('base64');

const getObject = new GetObjectCommand({ Bucket: 'photos', Key: 'a b.jpg' });
const presigned = await getSignedUrl(new S3Client({ region: 'us-east-1', credentials: keys }), getObject);
/** As the AWS SDK for Python still makes them by default. */
const olderPresigned = `https://s3.amazonaws.com/b/k?AWSAccessKeyId=${accessKeyId}&Signature=wq6O%2FJ%3D&x-amz-security-token=${encodeURIComponent(sessionToken)}&Expires=1798855276`;

test.each([
  [`id ${accessKeyId.toLowerCase()}.`, 'id ***REDACTED_ACCESS_KEY***.'],
  [`{"secret":"${secretAccessKey}"}`, '{"secret":"***REDACTED_SECRET_KEY***"}'],
  [`${sessionToken}${sessionToken}`, '***REDACTED_SESSION_TOKEN******REDACTED_SESSION_TOKEN***'],
  [`${base64(accessKeyId)}!`, '***REDACTED_ACCESS_KEY_B64***!'],
  [base64(secretAccessKey).toUpperCase(), '***REDACTED_SECRET_KEY_B64***'],
  [Buffer.from(secretAccessKey).toString('base64url'), '***REDACTED_SECRET_KEY_B64***'],
  [base64(sessionToken), '***REDACTED_SESSION_TOKEN_B64***'],
  ['ends with MPLEKEY, no, AMPLEKEY', 'ends with MPLEKEY, no, ***REDACTED_SECRET_KEY_PARTIAL***'],
  ['amplekey last8chr', 'amplekey last8chr'],
  ['…Last8Chr', '…***REDACTED_SESSION_TOKEN_PARTIAL***'],
  [`AWSAccessKeyId=${accessKeyId}`, 'AWSAccessKeyId=***REDACTED_ACCESS_KEY***'],
  [`Credential=${accessKeyId}/20270102`, 'Credential=***REDACTED_ACCESS_KEY***/20270102'],
  [`?X-Amz-Security-Token=${secretAccessKey}`, '?X-Amz-Security-Token=***REDACTED_SECRET_KEY***'],
  [presigned, presigned],
  [olderPresigned, olderPresigned],
])('case %#: keys are hidden, and presigned links are whole', (text, expected) => {
  expect(new OutputRedaction(keys).sanitizeOutput(text)).toBe(expected);
});

test('short keys are found as they are, and what is too short or absent is not looked for', () => {
  const short = new OutputRedaction({ accessKeyId: 'abc', secretAccessKey: 'se.+et-key1' });
  expect(short.sanitizeOutput(`abc se.+et-key1 seXXet-key1 +et-key1 ${base64('se.+et-key1')}`)).toBe(
    'abc ***REDACTED_SECRET_KEY*** seXXet-key1 +et-key1 ***REDACTED_SECRET_KEY_B64***',
  );
  const none = new OutputRedaction({ accessKeyId: '', secretAccessKey: '', sessionToken: '' });
  expect(none.sanitizeOutput('all of it')).toBe('all of it');
});

test('the exact redaction knows only whole keys, and leaves presigned links whole, too', () => {
  const others = `${accessKeyId.toLowerCase()} ${base64(secretAccessKey)} AMPLEKEY ${presigned}`;
  expect(
    new OutputRedaction(keys, { exact: true }).sanitizeOutput(
      `${accessKeyId} ${secretAccessKey} ${sessionToken} ${others}`,
    ),
  ).toBe(`***REDACTED*** ***REDACTED*** ***REDACTED*** ${others}`);
});

describe('a stream', () => {
  const redact = (pieces: string[]) => {
    const stream = new OutputRedaction(keys).openStream();
    return pieces.map((piece) => stream.add(piece)).join('') + stream.end();
  };

  test('hides a key wherever it is cut', () => {
    const text = `${accessKeyId}\n${secretAccessKey} ${base64(secretAccessKey)}${sessionToken}AMPLEKEY${presigned} ${base64(sessionToken)}\nend`;
    const whole = new OutputRedaction(keys).sanitizeOutput(text);
    expect(redact([...text])).toBe(whole);
    for (let cut = 0; cut <= text.length; cut++) {
      const redacted = redact([text.slice(0, cut), text.slice(cut)]);
      if (redacted !== whole) expect.fail(`cut at ${cut}: ${redacted}`);
    }
  });

  test('answers whole lines at once, and holds back no more than a key', () => {
    const stream = new OutputRedaction(keys).openStream();
    expect(stream.add('one\ntwo\nthr')).toBe('one\ntwo\n');
    expect(stream.add('ee\n')).toBe('three\n');
    expect(stream.add('x'.repeat(100_000)).length).toBeGreaterThan(98_000);
  });

  test.each([
    [secretAccessKey.slice(0, 30), '***REDACTED_SECRET_KEY_PARTIAL***'],
    [base64(sessionToken).slice(0, 500), '***REDACTED_SESSION_TOKEN_PARTIAL***'],
    ['wJalrXU', 'wJalrXU'],
  ])('hides a key that breaks off: %s', (beginning, expected) => {
    expect(redact([`key ${beginning}`])).toBe(`key ${expected}`);
  });
});
