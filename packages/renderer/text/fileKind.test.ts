import { expect, test } from 'vitest';
import { fileKindForKey } from './fileKind.ts';

test.each([
  ['a/photo.JPG', 'image'],
  ['a.b/README', 'file'],
  ['.env', 'data'],
  ['logs.zip/', 'folder'],
  ['backup.tar.gz', 'archive'],
  ['constructor', 'file'],
  // Looks like "exe.jpg" where the mark is obeyed.
  ['\u202egpj.exe', 'file'],
])('%s is shown as %s', (key, kind) => expect(fileKindForKey(key)).toBe(kind));
