/*
 * Tests how a drop becomes upload items, with plain objects in place of the browser's drop and
 * file system entries. A `Tree` describes what is dropped and `onDisk` what has a path; `dropOf`
 * makes the drop out of the tree, and `entryOf` builds the entries below it by recursion. Each
 * test that asks for paths must set `onDisk` first, as nothing resets it.
 */
import { beforeEach, expect, test } from 'vitest';
import { answerApi } from '../../testing/index.ts';
import { extractDropItems } from './extractDropItems.ts';
import { holdsFolder } from './holdsFolder.ts';

/** What lies in a dropped folder, or the type of a dropped file. */
type Tree = { [name: string]: Tree | string };

/** The names of the files and folders that are on this computer. */
let onDisk: string[];

beforeEach(() => {
  answerApi({
    // The path hangs on the bare name alone, wherever the file lies in the tree: `beach.jpg` in
    // `Holiday/2024` gives `/home/ana/beach.jpg`.
    getPathsForFiles: (files) => files.map(({ name }) => (onDisk.includes(name) ? `/home/ana/${name}` : '')),
  });
});

const fileOf = (name: string, type = '') => new File([], name, { type });

function entryOf(name: string, content: Tree | string, parent = ''): FileSystemEntry {
  const fullPath = `${parent}/${name}`;
  if (typeof content === 'string')
    return {
      name,
      fullPath,
      isFile: true,
      isDirectory: false,
      file: (resolve: FileCallback) => resolve(fileOf(name, content)),
    } as never;
  const children = Object.entries(content).map(([child, inner]) => entryOf(child, inner, fullPath));
  const createReader = () => {
    // The position belongs to the reader, as in the browser: the code under test must keep one
    // reader and call it until a batch is empty. With three children the batches hold 2, 1 and 0.
    let next = 0;
    return {
      readEntries(resolve: FileSystemEntriesCallback, reject: ErrorCallback) {
        // A child named `unreadable` makes the second call fail, after the first batch was already
        // handed out.
        if ('unreadable' in content && next > 0) return reject(new DOMException('Not readable'));
        // The browser answers a hundred at a time.
        next += 2;
        resolve(children.slice(next - 2, next));
      },
    };
  };
  return { name, fullPath, isFile: false, isDirectory: true, createReader } as never;
}

const dropOf = (tree: Tree, ...others: object[]) => {
  const items = Object.entries(tree).map(([name, content]) => ({
    kind: 'file',
    getAsFile: () => fileOf(name, typeof content === 'string' ? content : ''),
    webkitGetAsEntry: () => entryOf(name, content),
  }));
  return { dataTransfer: { items: [...items, ...others], files: [] } as never };
};
const drop = (tree: Tree, ...others: object[]) => extractDropItems(dropOf(tree, ...others));
const unknown = 'application/octet-stream';

// The first item has a path, so no entries are asked for and `beach.jpg` never shows up. The
// string item has no `getAsFile`, so it must be filtered out by its kind before that is called.
test('a folder of this computer is one item, however much is in it', async () => {
  onDisk = ['Holiday', 'notes'];
  expect(await drop({ Holiday: { 'beach.jpg': 'image/jpeg' }, notes: '' }, { kind: 'string' })).toEqual({
    items: [
      { path: '/home/ana/Holiday', name: 'Holiday', type: unknown },
      { path: '/home/ana/notes', name: 'notes', type: unknown },
    ],
    skipped: [],
  });
});

test('a folder that has no place itself gives all its files that do, named by their place in it', async () => {
  // `Holiday` is missing here and is dropped first, which is what makes the code ask for entries
  // and walk the folder.
  onDisk = ['a.jpg', 'beach.jpg', 'c.jpg', 'last.txt'];
  const Holiday = {
    'a.jpg': 'image/jpeg',
    2024: { 'beach.jpg': '' },
    empty: {},
    'in memory': '',
    'c.jpg': '',
  };
  const { items, skipped } = await drop({ Holiday, 'last.txt': 'text/plain' });
  // Numbers come first in a record.
  expect(items.map(({ name, path, type }) => `${name} ${path} ${type}`)).toEqual([
    `Holiday/2024/beach.jpg /home/ana/beach.jpg ${unknown}`,
    'Holiday/a.jpg /home/ana/a.jpg image/jpeg',
    `Holiday/c.jpg /home/ana/c.jpg ${unknown}`,
    'last.txt /home/ana/last.txt text/plain',
  ]);
  // The empty folder leaves no trace, neither as an item nor as skipped.
  expect(skipped).toEqual(['Holiday/in memory']);
});

test('what cannot be read or has no place is left out by name, and the rest is kept', async () => {
  // `a` and `b` have paths and are read in the first batch, yet they are dropped with `broken`,
  // because a folder that fails halfway is skipped as a whole.
  onDisk = ['a', 'b', 'c', 'd'];
  const { items, skipped } = await drop({
    broken: { a: '', b: '', unreadable: '' },
    picture: 'image/png',
    d: '',
  });
  expect([items.map(({ name }) => name), skipped]).toEqual([['d'], ['broken', 'picture']]);
});

test('a drop that only has files is taken too', async () => {
  onDisk = ['a', 'b'];
  const files = ['a', 'b', 'c'].map((name) => fileOf(name));
  const { items, skipped } = await extractDropItems({ dataTransfer: { items: [], files } as never });
  expect([items.map(({ path }) => path), skipped]).toEqual([['/home/ana/a', '/home/ana/b'], ['c']]);
});

test.each<[Tree, boolean]>([
  [{ 'a.jpg': 'image/jpeg', Holiday: {} }, true],
  [{ 'a.jpg': 'image/jpeg', notes: '' }, false],
])('whether there is a folder in a drop of %j: %s', (tree, isThere) => {
  // Text in a drop has no entry, so the null must count as no folder instead of throwing.
  const text = { kind: 'string', webkitGetAsEntry: () => null };
  expect(holdsFolder(dropOf(tree, text))).toBe(isThere);
});
