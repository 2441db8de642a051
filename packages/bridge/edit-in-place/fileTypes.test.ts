/*
 * Checks that a name's extension alone decides whether it opens locally and whether it is marked.
 */
import { expect, test } from 'vitest';
import { executableEditRefusal, needsMarkOfTheWeb } from './fileTypes.ts';

// Only the last path part counts, without dots and blanks at its end: "run.bat. ." is .bat, while
// the leading dot of ".env" starts no extension.
test.each([
  ['docs/report.DOCX', undefined],
  ['a\\b.txt', undefined],
  ['notes.md. ', undefined],
  ['data/archive.tar.gz', '.gz files'],
  ['run.bat. .', '.bat files'],
  ['notes.txt/run.sh', '.sh files'],
  ['macro.docm', '.docm files'],
  ['README', 'Files without an extension'],
  ['home/.env', 'Files without an extension'],
])('%s opens in a local program, unless that may run code: %s', (key, refused) => {
  const refusal = executableEditRefusal(key);
  if (refused) expect(refusal).toMatch(`${refused} can't be edited in place`);
  else expect(refusal).toBeUndefined();
});

test('documents are marked as coming from the internet, and texts are not', () => {
  expect(['a.docx', 'a.PDF', 'a.txt'].map(needsMarkOfTheWeb)).toEqual([true, true, false]);
});
