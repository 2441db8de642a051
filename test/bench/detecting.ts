/*
 * Runs the detectors over texts of equal size, most of them built to be hard on patterns, and
 * prints their medians. The log must stay first in `texts`, because `printComparison` divides the
 * first time by each of the others: a text that takes three times as long as the log shows 0.33.
 * Nothing fails on a slow text; the figures have to be read.
 */
import { randomBytes } from 'node:crypto';
import { runAllDetectors } from '../../packages/main/security-scan/detectors/runAllDetectors.ts';
import { median, printComparison } from './figures.ts';

const size = 4 * 1024 ** 2;
const rounds = 5;

console.log(`
Secrets and personal data are looked for in texts of 4 MiB (the median of ${rounds} times). None may take three times as long as the
log: some are made to lead a pattern through the same characters again and again.
`);
const line = (_: unknown, index: number) =>
  `2027-01-02T03:04:05.${index % 1000}Z INFO GET /users/${index} 200 client=10.0.${index % 256}.4 id=${randomBytes(8).toString('hex')}`;
const fill = (piece: string) => piece.repeat(Math.ceil(size / piece.length));
const texts = {
  'Lines of a log': fill(Array.from({ length: 10_000 }, line).join('\n')),
  'One line of Base64': randomBytes(size).toString('base64url'),
  'One line of JSON': fill(JSON.stringify({ id: 12345, name: 'Ada', tags: ['a', 'b'] })),
  'Half a web token, repeated': fill('-eyJaaaaaa'),
  'Half an address, repeated': fill('a.b@c.'),
  'Digits and blanks': fill('1 '),
};
printComparison(
  'Looking through',
  Object.entries(texts).map(([name, text]) => {
    // The texts come out longer than needed, Base64 with about 5.6 million characters for 4 MiB of
    // bytes. Cutting them to one size makes the times comparable.
    const content = Buffer.from(text).subarray(0, size);
    const times = Array.from({ length: rounds }, () => {
      const start = performance.now();
      runAllDetectors(content);
      return performance.now() - start;
    });
    return [name, median(times)];
  }),
);
