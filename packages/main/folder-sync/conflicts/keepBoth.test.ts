/*
 * Pins how the second name of a local file is formed: the time stamp goes before the last
 * extension only, and a leading dot starts none.
 */
import { expect, test } from 'vitest';
import { keepBothRelativePath } from './keepBoth.ts';

const now = new Date('2026-03-04T05:06:07.089Z');

test.each([
  ['docs/report.pdf', 'docs/report.local-2026-03-04T05-06-07-089Z.pdf'],
  ['Makefile', 'Makefile.local-2026-03-04T05-06-07-089Z'],
  ['archive.tar.gz', 'archive.tar.local-2026-03-04T05-06-07-089Z.gz'],
  ['.env', '.env.local-2026-03-04T05-06-07-089Z'],
])('the local version of %s is kept as %s', (relPath, kept) => {
  expect(keepBothRelativePath(relPath, now)).toBe(kept);
});
