import { expect, test } from 'vitest';
import { redactCapped } from './redactDiagnostics.ts';

/** What the patterns like best, and what almost fits them; repeated without a line break. */
const TEXTS: Record<string, string[]> = {
  'runs of one kind': ['a', ' ', 'a.', 'A1b-', ':1:2', '!', `${'A1'.repeat(19)}a `, '/a', '\\\\'],
  secrets: [
    'password',
    'password=" ',
    '\\"password\\":\\"',
    'authorization: a, b=',
    'Signature  ',
    'Bearer ',
    'AKIA',
  ],
  'tokens and people': ['eyJaaaaaaaa-', 'eyJaaaaaaaa.', '://a', 'a@', 'a@a.b ', '/home/', 'C:\\Users\\'],
  addresses: [
    'https://a/',
    'http://localhost/a.ts:1 ',
    'https://minio/ ',
    's3.amazonaws.com',
    's3.a.r2.dev.',
    's3://',
  ],
  'addresses before paths': ['sts.amazonaws.com/a b/c ', 'x.awsapps.com/ b/c ', 'https://a.example/b c/d '],
  'ARNs and ids': ['arn:aws:s3:a:', 'arn:aws:s3:::', '123456789012 ', '1234-5678-9012,', 'd-123456789'],
  paths: ['"/a', '"/a b', '(/a', '(/a (b) ', ',/a', '.js:1'],
};

test.each(Object.entries(TEXTS))('takes linear time: %s', { retry: 4, timeout: 60_000 }, (_what, units) => {
  const timeOf = (size: number) => {
    const text = units.map((unit) => unit.repeat(size / units.length / unit.length)).join(' ');
    const start = performance.now();
    redactCapped(text, '/home/ann', { customEndpoints: ['https://store.example'] });
    return performance.now() - start;
  };
  const half = timeOf(2_500_000);
  expect(timeOf(5_000_000) / half).toBeLessThan(3.5);
});
