import { execFile } from 'node:child_process';
import { inspect } from 'node:util';
import { expect, test } from 'vitest';
import { REDACT_MAX_LINE_CHARS, REDACT_MAX_TOTAL_CHARS, redactDiagnostics, redactSecrets } from './index.ts';

const SECRET = 'wJalrXUtnFEMI/K7MDENG/bPxRfiCYSECRETKEY1';
const TOKEN = 'IQoJb3JpZ2luX2Vj'.repeat(20);
const WEB_TOKEN = 'eyJhbGciOiJIUzI1NiJ9.eyJzdWIiOiIxMjM0NTY3.SflKxwRJSMeKKF2QT4';
const SIGNED =
  'AWS4-HMAC-SHA256 Credential=AKIAIOSFODNN7EXAMPLE/20260101/us-east-1/s3/aws4_request, SignedHeaders=host, Signature=fe5f80';
const ENDPOINTS = [
  'https://Store.Corp.example',
  'objects.example:8443',
  'https://[fd00::1]:9000',
  ' ',
  'no host',
  null,
];

/** As wide as the context of a number, but for the last marker's opening bracket. */
const GAP = ' '.repeat(64 - 'account-id]'.length);

const redact = (text: unknown) => redactDiagnostics(text, '/home/ann', { customEndpoints: ENDPOINTS });

/** For each rule, what goes in and what comes out; a text alone must stay as it is. */
const RULES: Record<string, (string | [text: string, redacted: string])[]> = {
  'user info in URLs': [
    ['https://ann:p@ss:word@host.example.com/x', 'https://[redacted]@host.example.com/x'],
    ['proxy http://ann@10.0.0.1:3128', 'proxy http://[redacted]@10.0.0.1:3128'],
    'https://registry.example.com/@scope/package@1.2.3',
  ],
  'the Authorization header': [
    [`Authorization: ${SIGNED} then 403`, 'Authorization: [redacted] then 403'],
    ['> authorization: AWS ABC:c2lnbmF0dXJl\nHost: x', '> authorization: [redacted]\nHost: x'],
    [`{ authorization: '${SIGNED}', host: 'x' }`, "{ authorization: '[redacted]', host: 'x' }"],
    ['{authorization: Bearer abc, host: x}', '{authorization: [redacted], host: x}'],
    'AuthorizationHeaderMalformed: the authorization header is malformed',
  ],
  'bearer tokens': [
    ['sent Bearer aoaAA:MGUC/x== to x', 'sent Bearer [redacted] to x'],
    ['Bearer Bearer abc', 'Bearer Bearer [redacted]'],
  ],
  'JSON Web Tokens': [
    [`token ${WEB_TOKEN}.`, 'token [redacted-jwt].'],
    [`a.long-enough.sso-${WEB_TOKEN}`, 'a.long-enough.sso-[redacted-jwt]'],
    'packages.corvane-main.redaction-index.entry-point',
  ],
  'secrets behind their name': [
    ['AWS_SECRET_ACCESS_KEY=short AWS_REGION=x', 'AWS_SECRET_ACCESS_KEY=[redacted] AWS_REGION=x'],
    ['aws_session_token = abc', 'aws_session_token = [redacted]'],
    ["{ secretAccessKey: 'K005/x', region: 'x' }", "{ secretAccessKey: '[redacted]', region: 'x' }"],
    ["sessionToken:\n    'abc'", "sessionToken:\n    '[redacted]'"],
    ["Map(1) { 'refreshToken' => 'abc' }", "Map(1) { 'refreshToken' => '[redacted]' }"],
    ['{"password":"it\'s \\"mine\\", ok","user":"x"}', '{"password":"[redacted]","user":"x"}'],
    ['{\\"ClientSecret\\":\\"a\\\\\\"b\\",\\"x\\":1}', '{\\"ClientSecret\\":\\"[redacted]\\",\\"x\\":1}'],
    ['(password=a&b, user=x)', '(password=[redacted], user=x)'],
    ['grant=x&access_token=abc&state=1', 'grant=x&access_token=[redacted]&state=1'],
    ['"password": "cut off in the mid', '"password": "[redacted]'],
    ['x-amz-security-token: abc\nhost: x', 'x-amz-security-token: [redacted]\nhost: x'],
    'The security token included in the request is invalid. nextToken: abc, passwordless: no',
  ],
  'secrets by their form': [
    [`key ${SECRET} used`, 'key [redacted-secret] used'],
    [`token ${TOKEN}== used`, 'token [redacted-token] used'],
    [`token ${TOKEN.replaceAll('2', '-').replaceAll('J', '_')}`, 'token [redacted-token]'],
    ['AKIAIOSFODNN7EXAMPLE and (AROAIOSFODNN7EXAMPL2:ann)', 'AKIA…MPLE and (AROA…MPL2:ann)'],
    `sha1 ${'0a'.repeat(20)}, ${'-'.repeat(120)}`,
  ],
  'command lines': [
    ['Error: Command failed: aws sso --x y\nexit 1', 'Error: Command failed: [command hidden]\nexit 1'],
  ],
  'signed URLs': [
    [
      'https://x.example/k?X-Amz-Credential=AB%2Fus&X-Amz-Date=1&X-Amz-Signature=abc&X-Amz-Security-Token=x%2F',
      'https://x.example/k?X-Amz-Credential=[redacted]&X-Amz-Date=1&X-Amz-Signature=[redacted]&X-Amz-Security-Token=[redacted]',
    ],
    ['to=X-Amz-Signature%3Dabc%26X-Amz-Date%3D1', 'to=X-Amz-Signature%3D[redacted]%26X-Amz-Date%3D1'],
    ['{"X-Amz-Signature":"abc","key":"x"}', '{"X-Amz-Signature":"[redacted]","key":"x"}'],
    ['?Expires=1&signature = ab/c&Key-Pair-Id=K', '?Expires=1&signature = [redacted]&Key-Pair-Id=K'],
    'SignatureDoesNotMatch: the signature we calculated differs',
  ],
  'Basic credentials': [
    ['got Basic dXNlcjpwYXNz back', 'got Basic [redacted] back'],
    'Basic plan, basic information',
  ],
  'e-mail addresses': [
    ['ann.b+c@mail.example.com, bob@x.io.', '[redacted-email], [redacted-email].'],
    'vitest@4.1.12 and @scope/x and a@b',
  ],
  'home folders': [
    ['in /home/ann: /home/ann/x', 'in ~: [path]'],
    ["can't open '/home/bob/x", "can't open '/home/[user]/x"],
    ['"file:///Users/bob/x\n"C:\\Users\\bob\\x', '"file:///Users/[user]/x\n"C:\\Users\\[user]\\x'],
    ['"/home/annabel/x and -I/home/ann/include', '"/home/[user]/x and -I~/include'],
  ],
  ARNs: [
    ['arn:aws:iam::123456789012:role/Admin.', 'arn:aws:iam::[account-id]:role/[redacted].'],
    ['(arn:aws-cn:sns:cn-north-1:123456789012:topic)', '(arn:aws-cn:sns:cn-north-1:[account-id]:[redacted])'],
    ['arn:aws:s3:::b, arn:aws:s3:::b/k/x', 'arn:aws:s3:::[bucket], arn:aws:s3:::[bucket]/[key]'],
    ['arn:aws:iam::aws:policy/ReadOnly', 'arn:aws:iam::aws:policy/[redacted]'],
  ],
  's3:// URIs': [
    ['s3://b/k /x,https://a/main.js:1', 's3://[bucket]/[key] [path]/main.js:1'],
    [
      's3://b, s3://b/ and s3://b/my report.txt.',
      's3://[bucket], s3://[bucket]/[key] and s3://[bucket]/[key].',
    ],
  ],
  'S3 addresses': [
    [
      'https://my.b.s3.eu-west-1.amazonaws.com/a/b?x=1',
      'https://[bucket].s3.eu-west-1.amazonaws.com/[key]?x=1',
    ],
    ['https://b.s3.amazonaws.com:443/home/ann/x', 'https://[bucket].s3.amazonaws.com:443/[key]'],
    ['b.s3.cn-north-1.amazonaws.com.cn/', '[bucket].s3.cn-north-1.amazonaws.com.cn/'],
    ['s3.us-west-2.amazonaws.com/b/k, or', 's3.us-west-2.amazonaws.com/[bucket]/[key], or'],
    ['S3.amazonaws.com/b/', 'S3.amazonaws.com/[bucket]/'],
    [
      'b--use1-az4--x-s3.s3express-use1-az4.us-east-1.amazonaws.com/k',
      '[bucket].s3express-use1-az4.us-east-1.amazonaws.com/[key]',
    ],
    'https://s3.us-west-2.amazonaws.com and https://sts.amazonaws.com/x/y',
  ],
  'addresses of other providers': [
    ['https://acc.r2.cloudflarestorage.com/b/k', 'https://[account].r2.cloudflarestorage.com/[bucket]/[key]'],
    [
      'https://b.acc.eu.r2.cloudflarestorage.com/k',
      'https://[bucket].[account].eu.r2.cloudflarestorage.com/[key]',
    ],
    ['pub-1.r2.dev/k', '[bucket].r2.dev/[key]'],
    ['b.s3.us-west-004.backblazeb2.com/k', '[bucket].s3.us-west-004.backblazeb2.com/[key]'],
    ['f004.backblazeb2.com/b/k', 'f004.backblazeb2.com/[bucket]/[key]'],
    [
      's3.wasabisys.com/b or b.s3.eu-central-1.wasabisys.com',
      's3.wasabisys.com/[bucket] or [bucket].s3.eu-central-1.wasabisys.com',
    ],
    ['b.fra1.cdn.digitaloceanspaces.com/k', '[bucket].fra1.cdn.digitaloceanspaces.com/[key]'],
    ['storage.googleapis.com/b/k', 'storage.googleapis.com/[bucket]/[key]'],
    ['b.us-iad-10.linodeobjects.com/k', '[bucket].us-iad-10.linodeobjects.com/[key]'],
    ['b.S3.fr-par.scw.cloud/k', '[bucket].S3.fr-par.scw.cloud/[key]'],
    [
      'ns.compat.objectstorage.eu-zurich-1.oraclecloud.com/b/k',
      '[account].compat.objectstorage.eu-zurich-1.oraclecloud.com/[bucket]/[key]',
    ],
    ['https://d-1234567890.awsapps.com/start', 'https://[sso-id].awsapps.com/start'],
    ['https://ssoins-1.portal.us-east-1.app.aws/x', 'https://[sso-id].portal.us-east-1.app.aws/x'],
    [`${'a.'.repeat(150)}r2.dev/b/k`, '[host]/[bucket]/[key]'],
    'https://oauth2.googleapis.com/token',
  ],
  'addresses of own endpoints': [
    ['https://store.corp.example/b/k', 'https://store.corp.example/[bucket]/[key]'],
    ['https://b.Store.corp.example:443/k', 'https://[bucket].Store.corp.example:443/[key]'],
    ['https://b.objects.example:8443/k/x', 'https://[bucket].objects.example:8443/[key]'],
    ['http://[fd00::1]:9000/b/k', 'http://[fd00::1]:9000/[bucket]/[key]'],
    ['http://my-minio:9000/b/k and', 'http://my-minio:9000/[bucket]/[key] and'],
    ['https://store.corp.example/x/main.js:1:2', 'https://store.corp.example/[path]/main.js:1:2'],
    'https://objects.example/b/k https://objects.example:9000/b/k https://b.objects.example:8443/',
  ],
  'code on local hosts': [
    [
      'at http://localhost:5173/src/app/App.tsx:10:2 /x/y',
      'at http://localhost:5173/[path]/App.tsx:10:2 [path]',
    ],
    'http://127.0.0.1:5173/src/app https://example.com/src/App.tsx:10:2',
  ],
  'directory ids': [['d-1234567890, d-12345', 'd-[redacted], d-12345'], 'd-1234567890a'],
  paths: [
    ['open "/home/ann/My Docs/a b.txt" failed', 'open "[path]" failed'],
    ["rename '/a/b' -> 'C:\\x\\y z'", "rename '[path]' -> '[path]'"],
    [
      'saved /mnt/My Files/a.txt, then D:\\x and \\\\server\\share\\x!',
      'saved [path], then [path] and [path]!',
    ],
    ['at f (C:\\Program Files (x86)\\Corvane\\main.js:10:5)', 'at f ([path]\\main.js:10:5)'],
    ['at file:///opt/corvane/main/index.ts:10:5', 'at file://[path]/index.ts:10:5'],
    ['dlopen=/opt/x/keyring.node: no', 'dlopen=[path]/keyring.node: no'],
    'read and/or write 10/12 (node:internal/process:1:2) <Code>NoSuchKey</Code>',
  ],
  'account ids': [
    [
      'Account 123456789012, 210987654321 | 111122223333',
      'Account [account-id], [account-id] | [account-id]',
    ],
    ['x-expected-bucket-owner=123456789012', 'x-expected-bucket-owner=[account-id]'],
    [`1111-2222-3333${GAP}123456789012`, `[account-id]${GAP}123456789012`],
    ['arn:aws:iam::123456789012', 'arn:aws:iam::[account-id]'],
    ['{"AWS": [\n  "123456789012",\n  "210987654321"]}', '{"AWS": [\n  "[account-id]",\n  "[account-id]"]}'],
    ['{\\"AWS\\":\\"123456789012\\"}', '{\\"AWS\\":\\"[account-id]\\"}'],
    `took 123456789012 ns\naccount 1234567890123, 123456789012.5${' '.repeat(60)}123456789012`,
  ],
};

const CASES = Object.entries(RULES).flatMap(([rule, entries]) =>
  entries.map((entry): [string, string, string] =>
    typeof entry === 'string' ? [rule, entry, entry] : [rule, ...entry],
  ),
);

test.each(CASES)('%s: %s', (_rule, text, redacted) => {
  expect(redact(text)).toBe(redacted);
  expect(redact(redacted)).toBe(redacted);
});

test('in any mixture secrets stay hidden, and a second run changes nothing', () => {
  const secrets = 'SECRETKEY1 bPxRfi IQoJb3 SflKxw fe5f80 IOSFODNN7 dXNlcjpwYXNz p@ss ann.b'.split(' ');
  const joints = ` _\n_, _; _: _ - _ (_) _ "_" _ '_' _ [_] _\t_\r\n`.split('_');
  const random = randomFrom(20260101);
  for (let round = 0; round < 20_000; round++) {
    let text = '';
    for (let part = 0; part < 4; part++) text += random(CASES)[1] + random(joints);
    const redacted = redact(text);
    const leaked = secrets.filter((secret) => redacted.includes(secret));
    expect({ text, leaked, again: redact(redacted) }).toEqual({ text, leaked: [], again: redacted });
  }
});

/** Picks items in an order that is the same in every run. */
function randomFrom(seed: number): <T>(items: readonly T[]) => T {
  let state = seed;
  return (items) => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return items[Math.floor((state / 2 ** 32) * items.length)]!;
  };
}

test('the error of a failed process shows its command line nowhere', async () => {
  const hidden = ['--token', 'hunter2'];
  for (const program of [process.execPath, 'no-such-program']) {
    const error = await new Promise((resolve) =>
      execFile(program, ['-e', 'process.exit(3)', ...hidden], resolve),
    );
    const texts = [inspect(error), JSON.stringify(error), JSON.stringify(JSON.stringify(error))];
    for (const text of texts) {
      expect(text).toContain('hunter2');
      expect(redactSecrets(text)).not.toContain('hunter2');
    }
  }
});

test('takes whatever it is given', () => {
  const odd = [undefined, null, 12, new Error('from bob@x.io'), Object.create(null), Symbol('x')];
  expect(odd.map(redact)).toEqual([
    '',
    '',
    '12',
    'Error: from [redacted-email]',
    '[object Object]',
    'Symbol(x)',
  ]);
});

test('cuts overlong lines and texts, never through a secret', () => {
  const line = `${'word '.repeat(810)}key=${SECRET} more`;
  expect(redact(`short\n${line}`)).toBe(`short\n${'word '.repeat(810)} … [line truncated]`);
  const text = redact('some words\n'.repeat(200_000));
  expect(text.length).toBeLessThanOrEqual(REDACT_MAX_TOTAL_CHARS);
  expect(text.slice(-24)).toBe('some words\n… [truncated]');
  expect(redact(text)).toBe(text);
  const grown = `${'a@b.cc '.repeat(600)}${'x '.repeat(2000)}`;
  expect(redact(grown).length).toBeGreaterThan(REDACT_MAX_LINE_CHARS);
  expect(redact(redact(grown))).toBe(redact(grown));
});
