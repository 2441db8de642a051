/*
 * Checks the palette's rows from sources to final order, without drawing anything. Most tests go
 * through `find`, which builds the rows from one shared set of sources and ranks them for a query;
 * the last test reads the built rows directly. A test that needs another state of the window
 * passes only the fields that differ.
 */
import { expect, test } from 'vitest';
import type { SavedAccount } from '../../connections/index.ts';
import { buildPaletteItems, type PaletteSources } from './buildPaletteItems.ts';
import type { PaletteGroup } from './paletteGroups.ts';
import { rankPaletteItems } from './rankPaletteItems.ts';

/**
 * The accounts differ in id and label alone. They share a region, which the last test expects as
 * the hint of the one that is not active.
 */
const account = (id: string, label: string): SavedAccount => ({
  id,
  label,
  authMethod: 'sso',
  region: 'eu-west-1',
  createdAt: '2026-01-01T00:00:00Z',
});

/**
 * The tests rely on details here: 'gone-since' must give no row, 'policy' is a bucket as well as a
 * word in commands, and 'upload-logs' competes with the upload command.
 */
const sources: PaletteSources = {
  recentCommands: ['bucket-create', 'gone-since', 'workspace-operate'],
  currentWorkspace: 'home',
  selectedBucket: 'photos',
  inspector: { open: false, selectedObjectKey: undefined, permissionsTab: 'acl' },
  interfaceMode: { mode: 'essentials', useCases: ['files'], alwaysShow: [] },
  recentObjects: [{ bucket: 'photos', key: '2026/lisbon.jpg', at: 1 }],
  accounts: [account('1', 'Work'), account('2', 'Private')],
  activeAccountId: '1',
  buckets: ['photos', 'policy', 'upload-logs'],
  docsPages: [],
  isApple: true,
};
/**
 * The changes are spread last and replace whole fields, so a changed `inspector` has to be given
 * complete.
 */
const find = (query: string, changes: Partial<PaletteSources> = {}) =>
  rankPaletteItems(buildPaletteItems({ ...sources, ...changes }), query);

// Only the first row of each result is compared, so a case fixes both which group wins and which
// row leads in it.
test.each<[query: string, group: PaletteGroup, title: string]>([
  ['new bucket', 'Bucket', 'Create new bucket'],
  ['upload', 'Transfer & sync', 'Upload files'],
  ['share', 'Object', 'Share by presigned URL'],
  ['sync', 'Transfer & sync', 'Folder Sync'],
  ['minio', 'Transfer & sync', 'Connect to S3-compatible storage'],
  ['sign in', 'Account', 'Sign in with access keys'],
  ['sign out', 'Account', 'Log out'],
  ['dark', 'Preferences', 'Dark theme'],
  ['delete bucket', 'Bucket', 'Delete bucket'],
  ['access denied', 'Help', 'Explain Access Denied errors'],
  ['lisbon', 'Recent objects', '2026/lisbon.jpg'],
  ['private', 'Accounts', 'Switch to Private'],
  // A name that is the whole query is worth more than the commands whose titles begin with it.
  ['policy', 'Buckets', 'policy'],
])('"%s" finds first, in %s, "%s"', (query, group, title) => {
  expect(find(query)[0]).toMatchObject({ group, title });
});

test('before anything is typed, what was used and where one can go is listed, without hidden workspaces', () => {
  // The blank query is trimmed to nothing and so gives the default groups. Recent rows have a
  // prefix in their id, which keeps them apart from the same command's own row. The Operate
  // workspace shows up as a recent command although its row under Workspaces is left out, because
  // only that group is filtered by `isHidden`.
  expect(find(' ').map(({ id }) => id)).toEqual([
    'recent-bucket-create',
    'recent-workspace-operate',
    'workspace-home',
    'workspace-browse',
    'workspace-docs',
    'workspace-legal',
    'rec-photos-2026/lisbon.jpg',
    'buk-photos',
    'buk-policy',
    'buk-upload-logs',
  ]);
});

test('a sign in front keeps one kind of rows, and rows of a group stay together', () => {
  expect(find('#').map(({ title }) => title)).toEqual([
    '2026/lisbon.jpg',
    'Switch to Work',
    'Switch to Private',
    'photos',
    'policy',
    'upload-logs',
  ]);
  // The space after the sign is trimmed away, and "Upload files", which leads for "upload" alone,
  // is a command and drops out.
  expect(find('# upload').map(({ title }) => title)).toEqual(['upload-logs']);
  // The sources hold no documentation pages, so this sign leaves nothing to list.
  expect(find('?')).toEqual([]);
  const commands = find('>');
  // The recent commands are of this kind too, but a sign leaves out their group, so the first
  // workspace leads.
  expect(commands[0]?.id).toBe('workspace-home');
  expect(new Set(commands.map(({ kind }) => kind))).toEqual(new Set(['command']));

  const groups = find('bucket').map(({ group }) => group);
  // Keeps a group only where it differs from the row before. Were the groups Bucket, Buckets,
  // Bucket, this would hold three names and the set below only two, and the comparison would fail.
  const changes = groups.filter((group, index) => group !== groups[index - 1]);
  expect(changes).toEqual([...new Set(groups)]);
});

test('a row says what it would act on', () => {
  // Maps each row's id to its title, hint and breadcrumb in that order, so index 1 below is the
  // hint.
  const hints = (changes: Partial<PaletteSources> = {}) =>
    Object.fromEntries(
      buildPaletteItems({ ...sources, ...changes }).map(({ id, title, hint, breadcrumb }) => [
        id,
        [title, hint, breadcrumb],
      ]),
    );
  const inspector = { open: true, selectedObjectKey: 'a.txt', permissionsTab: 'policy' };
  // Here the pane is open on an object and the platform is not Apple's, which changes the toggle's
  // title and the way its keys are written.
  const inBrowse = hints({ currentWorkspace: 'browse', inspector, isApple: false });
  const withoutBucket = hints({ selectedBucket: undefined });

  const hidden = 'Browse › More › Bucket › Settings · Hidden in Essentials';
  expect(hints()['bucket-settings-versioning']).toEqual(['Versioning', 'photos', hidden]);
  expect(hints()['object-tags']?.[1]).toBe('no object selected');
  expect(inBrowse['object-tags']?.[1]).toBe('a.txt');
  expect(hints()['selection-tag']?.[1]).toBe('checked rows');
  expect(withoutBucket['selection-tag']?.[1]).toBe('select a bucket first');
  expect(hints()['inspector-toggle']?.slice(0, 2)).toEqual(['Open Inspector pane', '⌘\\']);
  expect(inBrowse['inspector-toggle']?.slice(0, 2)).toEqual(['Close Inspector pane', 'Ctrl \\']);
  expect(inBrowse['inspector-permissions-policy']?.[1]).toBe('active');
  expect(withoutBucket['inspector-permissions-policy']?.[1]).toBe('no bucket');
  expect(hints()['rec-photos-2026/lisbon.jpg']?.[1]).toBe('photos (current)');
  expect([hints()['acct-1']?.[1], hints()['acct-2']?.[1]]).toEqual(['active', 'eu-west-1']);
});
