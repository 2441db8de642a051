/*
 * Tries PathPatterns on lists of paths alone, so nothing on the disk is needed. Each row of the
 * table gives one pattern to both the excludes and the includes, while the second test leaves only
 * the built-in excludes at work.
 */
import { expect, test } from 'vitest';
import { PathPatterns } from './pathPatterns.ts';

test.each<[pattern: string, matching: string[], others: string[]]>([
  ['**', ['a', 'a/b'], []],
  ['**/*.log', ['a.log', 'x/y/a.log'], ['a.txt']],
  ['build/**', ['build', 'build/a/b'], ['a/build/b', 'builds']],
  ['*.bak', ['a.bak', 'd/e/b.bak'], ['a.bak/c']],
  ['docs/*.md', ['docs/a.md', 'docs/a/b.md'], ['a/docs/b.md']],
  ['src/**/test', ['src/test', 'src/a/b/test'], ['src/test/x.txt', 'test']],
  ['**/vendor/**', ['a/vendor/x'], ['vendor/x']],
  ['**.log', ['.log', 'a/.log'], ['a.log']],
  ['[ab].txt', ['[ab].txt'], ['a.txt']],
  ['a?.txt', ['a\u{1F600}.txt', 'ab.txt'], ['a.txt', 'abc.txt']],
  ['Photo*', ['Photo1'], ['photo1']],
])('matches %j', (pattern, matching, others) => {
  const patterns = new PathPatterns({ excludePatterns: [pattern], includePatterns: [pattern] });
  // The built-in excludes apply here as well, so no path among the others may be one of theirs:
  // "x.tmp" would match whatever the pattern.
  const paths = [...matching, ...others];
  expect(paths.filter((path) => patterns.matchesExclude(path))).toEqual(matching);
  expect(paths.filter((path) => patterns.matchesInclude(path))).toEqual(matching);
});

test('leaves out what programs keep beside the files of the user', () => {
  const patterns = new PathPatterns({ excludePatterns: [] });
  const left = [
    '.mirelo-sync',
    '.git/config',
    'a/.DS_Store',
    '~$letter.doc',
    'a/film.mkv.mirelo-part',
    'b.tmp',
  ];
  const synced = ['a/.git/config', 'thumbs.db', 'a/node_modules/b', 'letter.doc'];
  expect([...left, ...synced].filter((path) => patterns.matchesExclude(path))).toEqual(left);
  expect(patterns.matchesInclude('letter.doc')).toBe(true);
});
