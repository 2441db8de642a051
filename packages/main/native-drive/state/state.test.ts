/*
 * Tests the change history, the watched folders and the stable identifiers against a real database
 * in a temporary folder. Before each test a new folder, a fixed clock and an opened history are
 * made, which the helpers reach through shared variables. Calling start again stands for the next
 * run of the program on the same file, so the tests close db before it.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { Database } from '../../sqlite/database.ts';
import { fileItem, folderItem, versionOf } from '../items/fileItem.ts';
import type { DriveItem } from '../items/item.ts';
import { ChangeHistory } from './changeHistory.ts';
import { driveDatabase } from './driveDatabase.ts';
import { StableIds } from './stableIds.ts';
import { type FolderListing, WatchedFolders } from './watchedFolders.ts';

let folder: string;
let db: Database;
let history: ChangeHistory;
let now: Date;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'corvane-drive-'));
  now = new Date('2026-10-26T00:12:00Z');
  start();
});
afterEach(() => {
  db.close();
  rmSync(folder, { recursive: true });
});

/**
 * Answers what open answers: true when the last run did not close its history.
 */
function start(): boolean {
  db = driveDatabase(folder);
  history = new ChangeHistory(db);
  return history.open();
}

const file = (id: string, etag = 'e') =>
  fileItem(id, { size: 1, modifiedAt: undefined, etag, storageClass: undefined });
const append = (...ids: string[]) =>
  db.change((sql) => {
    for (const id of ids) history.append(sql, id, file(id));
  });
const remove = (id: string) => db.change((sql) => history.append(sql, id));

// The journal holds f:a, f:b, f:a and the deletion of f:a as numbers 1 to 4. A Map keeps the place
// of a key that is set again, so f:a comes first although its last change is number 4.
test('a change is told once, as it ended, to who asks for what has come after an anchor', () => {
  const start = history.anchor;
  append('f:a', 'f:b', 'f:a');
  remove('f:a');
  const { anchor, ...changes } = history.since(start);
  expect(changes).toEqual({
    changes: [
      { type: 'delete', id: 'f:a' },
      { type: 'update', item: file('f:b') },
    ],
    more: false,
  });
  expect(history.since(anchor)).toEqual({ anchor: history.anchor, changes: [], more: false });
});

// Without their kinds the ids are compared as "a/x" and "ab" with "a/", so f:ab stays. f:a/y stays
// too, as it was appended after the deletion.
test('nothing is told of the files of a folder that is gone', () => {
  const start = history.anchor;
  append('f:a/x', 'f:ab');
  remove('d:a/');
  append('f:a/y');
  const { changes } = history.since(start);
  expect(changes.map((change) => ('item' in change ? change.item.id : change.id))).toEqual([
    'f:ab',
    'd:a/',
    'f:a/y',
  ]);
});

test('many changes are told in several answers, and the oldest of very many are forgotten', () => {
  const start = history.anchor;
  append(...Array.from({ length: 600 }, (_, index) => `f:${index}`));
  const first = history.since(start);
  expect([first.changes.length, first.more]).toEqual([500, true]);
  expect(history.since(first.anchor)).toMatchObject({ changes: { length: 100 }, more: false });
  // Now 5001 changes were appended, and the last append deleted number 1. An anchor at 0 would
  // miss that one, while an anchor at 1 still has all that follows, from number 2 on.
  append(...Array.from({ length: 4401 }, (_, index) => `f:${index}`));
  expect(() => history.since(start)).toThrow('The change history was reset');
  expect(history.since(start.replace(/0$/, '1')).more).toBe(true);
});

// A number that is not made of digits alone becomes NaN, which fails each comparison. The last
// anchor has the right generation but lies ahead of the empty journal, whose last number is 0.
test.each(['abc', 'abc:0', '', 'GENERATION:', 'GENERATION:-1', 'GENERATION:0.5', 'GENERATION:1'])(
  'the anchor %j is none of this history',
  (anchor) => {
    const [generation = ''] = history.anchor.split(':');
    expect(() => history.since(anchor.replace('GENERATION', generation))).toThrow('will be listed again');
  },
);

test('a history goes on after a proper end, and begins anew after a crash', () => {
  append('f:a');
  const { anchor } = history;
  history.close();
  db.close();
  expect([start(), history.anchor]).toEqual([false, anchor]);
  // Here the database is closed without history.close, so is_open is still 1 and the next start
  // takes it for a crash.
  db.close();
  expect(start()).toBe(true);
  expect(() => history.since(anchor)).toThrow('The change history was reset');
});

const limits = { folders: 3, entries: 1000 };
/**
 * The clock is read through a function, so a test can set now after the folders were made.
 */
const watch = () => new WatchedFolders(db, history, () => now, limits);

function listing(
  folderId: string,
  items: readonly DriveItem[],
  more: Partial<FolderListing> = {},
): FolderListing {
  return {
    folderId,
    versions: new Map(items.map((item) => [item.id, versionOf(item)])),
    items: new Map(items.map((item) => [item.id, item])),
    touched: new Set(),
    isUsed: true,
    ...more,
  };
}

test('what differs from what a folder has shown is told, but not what it shows first', async () => {
  const folders = watch();
  const many = Array.from({ length: 700 }, (_, index) => file(`f:${index}`));
  // 701 items take three portions of at most 250. None is told, because the folder had no row
  // before this listing.
  expect(await folders.apply(listing('root', [...many, folderItem('d:a/')]))).toBe(0);
  await folders.apply(listing('d:a/', [file('f:a/x')]));
  const before = history.anchor;

  const next = [...many.slice(2), file('f:1', 'other'), file('f:new')];
  // The four are f:1 with another version, the new f:new, and d:a/ and f:0, which are absent now.
  // Deletions are found in a second pass in the order of ids, so they follow the updates.
  expect(await folders.apply(listing('root', next, { touched: new Set(['f:5']) }))).toBe(4);
  expect(history.since(before).changes).toEqual([
    { type: 'update', item: file('f:1', 'other') },
    { type: 'update', item: file('f:new') },
    { type: 'delete', id: 'd:a/' },
    { type: 'delete', id: 'f:0' },
  ]);
  // The deletion of d:a/ from its parent also drops it as a watched folder, and what it had shown
  // is gone with it.
  expect(folders.listByAge()).toEqual(['root']);
  expect(folders.versionOf('f:a/x')).toBeUndefined();
});

test('what has changed since a listing began stays as it is known', async () => {
  const folders = watch();
  await folders.apply(listing('root', [file('f:saved'), file('f:deleted')]));
  db.change((sql) => {
    folders.note(sql, 'f:saved', 'newer');
    folders.note(sql, 'f:deleted');
    folders.note(sql, 'f:made', 'new');
  });
  // The listing still has the old f:saved and f:deleted and lacks f:made. Without touched, it
  // would undo all three notes and tell of two updates and a deletion.
  const touched = new Set(['f:saved', 'f:deleted', 'f:made']);
  expect(await folders.apply(listing('root', [file('f:saved'), file('f:deleted')], { touched }))).toBe(0);
  expect(['f:saved', 'f:deleted', 'f:made'].map((id) => folders.versionOf(id))).toEqual([
    'newer',
    undefined,
    'new',
  ]);
});

test('a listing that stopped before its end tells of no deletion', async () => {
  const folders = watch();
  await folders.apply(listing('root', [file('f:a'), file('f:z')]));
  expect(await folders.apply(listing('root', [file('f:a')], { isPartial: true, isUsed: false }))).toBe(0);
  expect(folders.versionOf('f:z')).toBeDefined();
});

test('the folders that were used last stay watched, and one that is too large is none of them', async () => {
  const folders = watch();
  const list = async (id: string, size: number, more?: Partial<FolderListing>) => {
    // Each listing gets a time of its own, so that the order by age is certain.
    now = new Date(now.getTime() + 1000);
    await folders.apply(
      listing(
        id,
        Array.from({ length: size }, (_, index) => file(`f:${index}`)),
        more,
      ),
    );
  };
  for (const id of ['d:a/', 'd:b/', 'd:c/', 'd:d/']) await list(id, 1);
  expect(folders.listByAge()).toEqual(['d:b/', 'd:c/', 'd:d/']);
  // A folder that is not watched yet and has more than 1000 items is turned away before it gets a
  // row, so it pushes out no other.
  await list('d:large/', 1001);
  await list('d:b/', 1);
  expect(folders.listByAge()).toEqual(['d:c/', 'd:d/', 'd:b/']);
  // Counted from the last used, d:d/ has 999 entries and d:b/ makes it 1000, which still fits.
  // d:c/ would make it 1001 and goes.
  await list('d:d/', 999);
  expect(folders.listByAge()).toEqual(['d:b/', 'd:d/']);
  // d:b/ is watched already, so it is compared first and goes by its size afterwards. It goes
  // before the entries are added up, or it would take d:d/ with it.
  await list('d:b/', 1001);
  expect(folders.listByAge()).toEqual(['d:d/']);

  // Looking at it in the background is no use of it.
  now = new Date(now.getTime() + 29 * 86_400_000);
  await list('d:d/', 1, { isUsed: false });
  // The last use is now 31 days ago, beyond the limit of 30, although the folder was listed two
  // days ago.
  now = new Date(now.getTime() + 2 * 86_400_000);
  await folders.expire();
  expect(folders.count).toBe(0);
  expect(db.use((sql) => sql.all`SELECT * FROM entries`)).toEqual([]);
});

test('an item keeps its identifier wherever it goes', () => {
  const ids = new StableIds(db);
  const paths = ['d:a/', 'f:a/x', 'd:a/c/', 'd:ab/', 'f:ab', 'f:b'];
  const stable = ids
    .items(paths.map((path) => (path.startsWith('f') ? file(path) : folderItem(path))))
    .map(({ id }) => id);
  expect(ids.item(file('f:a/x'))).toMatchObject({ id: stable[1], parentId: stable[0], name: 'x' });
  expect(ids.item(file('f:top')).parentId).toBe('root');
  ids.moved('d:a/', 'd:b/');
  // f:b had an identifier of its own. The moved item replaces that row, so the old identifier
  // leads nowhere from then on.
  ids.moved('f:ab', 'f:b');
  expect(stable.slice(0, 5).map((id) => ids.toPath(id))).toEqual(['d:b/', 'f:b/x', 'd:b/c/', 'd:ab/', 'f:b']);
  expect(() => ids.toPath(stable[5]!)).toThrow('no longer on S3');
});

test('the identifier of a deleted item is known until another one has its path', () => {
  const ids = new StableIds(db, { entries: 100, tombstones: 2 });
  const [x, y, folder] = ids.items([file('f:a/x'), file('f:a/y'), folderItem('d:a/')]).map(({ id }) => id);
  expect([ids.deleted('f:a/x'), ids.deleted('f:a/x'), ids.deleted('f:none')]).toEqual([x, x, undefined]);
  // This buries the folder and f:a/y as tombstones 2 and 3. With a limit of 2, number 1 goes,
  // which was f:a/x.
  expect(ids.deleted('d:a/')).toBe(folder);
  expect([ids.deleted('f:a/x'), ids.deleted('f:a/y')]).toEqual([undefined, y]);
  expect(ids.item(file('f:a/y')).id).not.toBe(y);
  expect(ids.deleted('f:a/y')).not.toBe(y);
});

test('identifiers outlive the program, until there are too many of them', () => {
  const { id } = new StableIds(db, { entries: 2, tombstones: 2 }).item(file('f:a'));
  db.close();
  start();
  const ids = new StableIds(db, { entries: 2, tombstones: 2 });
  const { generation } = ids;
  expect(ids.toPath(id)).toBe('f:a');
  ids.item(file('f:b'));
  expect(ids.generation).toBe(generation);
  // f:a and f:b fill the limit of 2, as the root takes no row. A third path makes all be forgotten
  // first, under a new generation.
  ids.item(file('f:c'));
  expect(ids.generation).not.toBe(generation);
  expect(() => ids.toPath(id)).toThrow('no longer on S3');
});
