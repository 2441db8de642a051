/*
 * Checks what the share registry keeps, for whom, and how the window's requests reach it. The
 * tests use real settings files in a temporary folder, so opening a second registry on that folder
 * plays the part of a restart. The clock stands still, which makes the dates in the records
 * predictable.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { shareRequests } from '@corvane/bridge/delivery/shares.ts';
import { RequestRegistry } from '@corvane/shell/requests/registry.ts';
import { openSettingsStore } from '@corvane/shell/storage/settingsStore.ts';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { registerShares } from './registerShares.ts';
import { buildShareRecord, ShareRegistry } from './shareRegistry.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'corvane-shares-'));
  // With the clock stopped, the records made in a test share one `createdAt`. Their order in a
  // list then comes from the order in the file, which the stable sort keeps.
  vi.useFakeTimers({ now: new Date('2026-01-01T00:00:00Z') });
});
afterEach(() => {
  vi.useRealTimers();
  rmSync(folder, { recursive: true });
});

/**
 * Each call makes a new registry on the same folder, so it sees only what has reached the file.
 */
const open = () =>
  new ShareRegistry({ settings: (name, defaults = {}) => openSettingsStore(folder, name, { defaults }) });
/**
 * The spaces around the bucket name are there to be trimmed; a key must keep its own, as S3 tells
 * 'a' and ' a' apart.
 */
const share = (key: string, accountIdentifier = 'ada') =>
  buildShareRecord({ bucketName: ' photos ', key, expiresInSeconds: 60, accountIdentifier });

it.each([
  [' a \n b ', 'a b'],
  ['   ', undefined],
  [7, undefined],
  ['x'.repeat(300), 'x'.repeat(120)],
])('keeps the label %j as %j, and the key as it is', (label, kept) => {
  // The spread record has an `expiresAt` but no duration, so `expiresInSeconds` has to be given
  // again.
  const record = buildShareRecord({ ...share(' a '), expiresInSeconds: 60, label });
  expect(record).toEqual({
    id: expect.any(String),
    bucketName: 'photos',
    key: ' a ',
    ...(kept && { label: kept }),
    createdAt: '2026-01-01T00:00:00.000Z',
    expiresAt: '2026-01-01T00:01:00.000Z',
    accountIdentifier: 'ada',
  });
});

it("keeps each account's newest 500 shares, also over a restart", () => {
  const keys = Array.from({ length: 500 }, (_, index) => String(index));
  // Ada is at her limit of 500 already. Adding one more drops the last, '499', while Ben's record
  // does not count towards her limit and stays.
  const stored = { shares: [...keys.map((key) => share(key)), share('of Ben', 'ben')] };
  writeFileSync(join(folder, 'share-registry.json'), JSON.stringify(stored));
  open().add(share('new'));
  expect(
    open()
      .list(['ada'])
      .map(({ key }) => key),
  ).toEqual(['new', ...keys.slice(0, 499)]);
  expect(open().list(['ben'])).toHaveLength(1);
});

it('answers the window for the signed-in account alone', async () => {
  const shares = open();
  const [own, other] = [share('a'), share('a', 'ben')];
  // The third share differs from the first only by a space in its key, so listing 'a' must not
  // find it.
  for (const record of [own, other, share(' a')]) shares.add(record);
  const registry = new RequestRegistry();
  let account = ['ada'];
  registerShares(registry, { shares, identity: { accountIdentifiers: () => account } });
  const ask = (name: keyof typeof shareRequests, input?: unknown) =>
    registry.answer({ channel: shareRequests[name].channel, page: {} as never, frame: null }, input);

  expect(await ask('sharesList', { bucketName: 'photos', key: 'a' })).toEqual({
    success: true,
    shares: [own],
  });
  expect(await ask('sharesList', { bucketName: 'papers' })).toEqual({ success: true, shares: [] });
  // The record exists but is Ben's, so the reply is the same as for an ID that nobody has.
  expect(await ask('sharesForget', { id: other.id })).toEqual({ success: true, forgotten: false });
  expect(await ask('sharesForget', { id: own.id })).toEqual({ success: true, forgotten: true });
  expect(await ask('sharesForget', {})).toEqual({ success: false, error: 'Share id is required.' });
  expect(await ask('sharesList')).toMatchObject({ shares: [{ key: ' a' }] });
  // So an earlier version has called it.
  account = ['of Ada at her server', 'ben'];
  // An account can have several identifiers, and a record that matches one of them is listed.
  expect(await ask('sharesList')).toMatchObject({ shares: [other] });
  account = [];
  const refused = { success: false, error: 'Account identifier not available.' };
  expect(await ask('sharesList', {})).toEqual(refused);
  expect(await ask('sharesForget', { id: own.id })).toEqual(refused);
});

it('starts anew when its file is damaged', () => {
  writeFileSync(join(folder, 'share-registry.json'), '{"shares": [');
  const shares = open();
  expect(shares.list(['ada'])).toEqual([]);
  // Adding has to work on the damaged file too, and leave one that a new registry can read.
  shares.add(share('a'));
  expect(open().list(['ada'])).toHaveLength(1);
});
