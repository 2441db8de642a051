/*
 * Tests how read-only profiles are guarded, from the request down to the audit log. The setUp
 * function joins a real registry, audit log and profile store, with the guards in memory and the
 * log in a folder that lasts for one test. Requests enter through ask, and log shows what was
 * written down, the newest first. Handlers must be registered after setUp, because the guard wraps
 * only what is registered once it is installed.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { AuditEntry } from '@corvane/bridge/workbench/audit.ts';
import type { ProfileGuard } from '@corvane/bridge/workbench/profileGuard.ts';
import { RequestRegistry } from '@corvane/shell/requests/registry.ts';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { storesIn } from '../testing/testStores.ts';
import { AuditLog } from './auditLog.ts';
import { installGlobalMutationGuard } from './mutationGuard.ts';
import { ReadOnlyProfiles } from './readOnlyProfiles.ts';
import { registerProfileGuard } from './registerProfileGuard.ts';
import { createSavedProfileGuard, type MutationTarget } from './savedProfileGuard.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'corvane-guard-'));
});
afterEach(() => {
  // One test fakes the clock; restoring it here also covers a test that fails halfway.
  vi.useRealTimers();
  rmSync(folder, { recursive: true });
});

const idle = { describeWork: () => [] };

/**
 * The guards passed in are the store itself: writes are merged into that object. Merging never
 * removes a profile, which is enough here because ReadOnlyProfiles writes the whole set back each
 * time. For the mutation guard, “shop” is signed in throughout.
 */
function setUp(guards: Record<string, ProfileGuard> = {}) {
  const records = storesIn(folder).records<AuditEntry>('audit-log');
  const audit = new AuditLog(() => records);
  const profiles = new ReadOnlyProfiles(
    { read: () => guards, write: (written) => Object.assign(guards, written) },
    audit,
  );
  const ipc = new RequestRegistry();
  installGlobalMutationGuard(ipc, { profiles, audit, getProfileName: () => 'shop' });
  const ask = (channel: string, input?: unknown) =>
    ipc.answer({ channel, page: {} as never, frame: null }, input);
  const log = () =>
    audit.list().map(({ operation, resource, status }) => `${operation} ${resource} ${status}`);
  return { ipc, profiles, audit, ask, log };
}

it('refuses changes on a read-only profile and lets reading through', async () => {
  const { ipc, profiles, ask, log } = setUp();
  ipc.handle('deleteObjects', () => ({ success: true }));
  ipc.handle('listObjectsForBucket', () => 'objects');
  expect(await ask('deleteObjects', { bucketName: 'photos' })).toEqual({ success: true });

  // The handler is registered already. It is refused from here on because the guard looks the
  // profile up at each request, not at registration.
  profiles.setReadOnly('shop', true);
  expect(await ask('deleteObjects', { bucketName: 'photos' })).toEqual({
    success: false,
    allowed: false,
    code: 'READ_ONLY_PROFILE',
    error: '“shop” is read-only in Corvane. Turn read-only off in Operate → Guardrails, then try again.',
  });
  expect(await ask('listObjectsForBucket', {})).toBe('objects');
  // The refusal was written by the profiles' check, the success by the wrapper around the handler.
  // Listing changes nothing, so it leaves no entry.
  expect(log()).toEqual(['deleteObjects photos blocked', 'deleteObjects photos success']);
});

it('lets users of a read-only profile stop what they have started', async () => {
  // This guard lacks the explicit mark and still blocks, as the mark matters only for names that
  // look like production.
  const { ipc, profiles, ask, log } = setUp({ shop: { readOnly: true } });
  ipc.handle('cancelUpload', () => ({ success: true }));
  expect(profiles.blocks('shop')).toBe(true);
  expect(await ask('cancelUpload', { bucketName: 'photos' })).toEqual({ success: true });
  expect(log()).toEqual(['cancelUpload photos success']);
});

it('opens a read-only profile for the time of an unlock', async () => {
  // The clock must be faked before the unlock, which computes its end from Date.now().
  vi.useFakeTimers();
  const { profiles } = setUp();
  profiles.setReadOnly('shop', true);
  profiles.unlock('shop', 5);
  expect(profiles.blocks('shop')).toBe(false);
  // 5 * 60,000 is 300,000 ms, exactly the end of the unlock: the profile is locked again at that
  // moment, not just after it.
  vi.advanceTimersByTime(5 * 60_000);
  expect(profiles.blocks('shop')).toBe(true);
});

it('tells the window how the signed-in profile is guarded', async () => {
  const { ipc, profiles, ask } = setUp();
  // The getter reads this variable at each request, so assigning it later acts as signing in.
  // While it is null, the guard goes by the name “active profile”.
  let profile: string | null = null;
  registerProfileGuard(ipc, { profiles, getProfileName: () => profile, beginAnew() {} }, idle);
  const unnamed = { success: true, profile: 'active profile', guard: { readOnly: false } };
  expect(await ask('zavu:guard:get')).toEqual(unnamed);

  profile = 'shop';
  profiles.setReadOnly('shop', true);
  const guard = { readOnly: true, explicit: true };
  expect(await ask('zavu:guard:get')).toEqual({ success: true, profile, guard });
});

it('lets the window unlock a profile, when it says which one and how long, and lock it again', async () => {
  const { ipc, profiles, ask } = setUp();
  // One phrase of the three comes back when the profile is locked: downloads are left out by their
  // phrase, and the edits because they are still in the window.
  const running = [
    { phrase: 'folder moves', rank: 4 },
    { phrase: 'downloads', rank: 2 },
    { phrase: 'edits of texts', rank: 0, isInWindow: true },
  ];
  registerProfileGuard(
    ipc,
    { profiles, getProfileName: () => 'shop', beginAnew() {} },
    { describeWork: () => running },
  );
  profiles.setReadOnly('shop', true);
  // Nothing at all, no profile, no minutes, and negative minutes. Each is turned down before the
  // store is touched, so the profile stays locked.
  const refused = [undefined, { minutes: 5 }, { profile: 'shop' }, { profile: 'shop', minutes: -1 }];
  for (const input of refused)
    expect(await ask('zavu:guard:unlock', input)).toMatchObject({ success: false });
  expect(profiles.blocks('shop')).toBe(true);
  expect(await ask('zavu:guard:unlock', { profile: 'shop', minutes: 5 })).toEqual({
    success: true,
    guard: { readOnly: true, explicit: true, unlockedUntil: expect.any(Number) },
  });
  expect(profiles.blocks('shop')).toBe(false);

  for (const input of [undefined, { profile: 'shop' }, { readOnly: true }])
    expect(await ask('zavu:guard:set', input)).toMatchObject({ success: false });
  // Setting replaces the stored guard whole. That drops unlockedUntil, so the lock holds at once
  // though the five minutes have not passed.
  expect(await ask('zavu:guard:set', { profile: 'shop', readOnly: true })).toEqual({
    success: true,
    guard: { readOnly: true, explicit: true },
    running: ['folder moves'],
  });
  expect(profiles.blocks('shop')).toBe(true);
  expect(await ask('zavu:guard:list')).toEqual({
    success: true,
    guards: { shop: { readOnly: true, explicit: true } },
  });
});

it('takes a production profile for read-only only when the user said so', () => {
  // In “shop-prod” the word “prod” stands alone between a hyphen and the end, so a guard without
  // the explicit mark is ignored. In “products” a letter follows it, so that guard counts.
  // “constructor” has no guard, but every plain object inherits a member of that name; only own
  // keys may be looked up.
  const { profiles } = setUp({ 'shop-prod': { readOnly: true }, products: { readOnly: true } });
  expect(['shop-prod', 'products', 'constructor'].map((name) => profiles.blocks(name))).toEqual([
    false,
    true,
    false,
  ]);
  profiles.setReadOnly('shop-prod', true);
  expect(profiles.blocks('shop-prod')).toBe(true);
});

it('writes down how each change ended, also when it failed', async () => {
  const { ipc, audit, ask, log } = setUp();
  ipc.handle('createFolder', () => ({ success: false, error: 'AccessDenied' }));
  ipc.handle('renameObject', () => {
    throw new Error('cut off');
  });
  await ask('createFolder', { bucket: 'photos' });
  // A text as input names no resource, so the entry falls back to the channel's name. The error is
  // recorded and then thrown on to whoever asked.
  await expect(ask('renameObject', 'x')).rejects.toThrow('cut off');
  expect(log()).toEqual(['renameObject renameObject failed', 'createFolder photos failed']);
  expect(audit.list()[0]).toMatchObject({ detail: 'cut off', profile: 'shop' });
});

it('guards the saved accounts that a job changes, whoever is signed in', () => {
  const { profiles, audit } = setUp({ archive: { readOnly: true }, Server: { readOnly: true } });
  const accounts = [
    { id: '1', label: 'Shop', profileName: 'shop' },
    { id: '2', label: 'Old films', profileName: 'archive' },
    { id: '3', label: 'Server' },
  ];
  const assertAllowed = createSavedProfileGuard({ profiles, audit }, { listStoredAccounts: () => accounts });
  const source = (accountId: string): MutationTarget => ({ accountId, role: 'source' });
  const destination = (accountId: string): MutationTarget => ({ accountId, role: 'destination' });
  // An account that is not in the list is guarded under its id, here “unknown”, for which no guard
  // is stored. What passes is not logged by this guard.
  assertAllowed([destination('1'), source('unknown')], 'Cross-profile move');
  expect(audit.list()).toEqual([]);

  const message =
    'The source profile “Old films” is read-only in Corvane. Turn read-only off for it in Operate → Guardrails, then try again.';
  const refusal = {
    code: 'READ_ONLY_PROFILE',
    profile: 'archive',
    profileLabel: 'Old films',
    role: 'source',
  };
  // Targets are checked in order and the first blocked one ends the check. Account 3 is read-only
  // too, yet only “Old films” is named and logged.
  expect(() =>
    assertAllowed([destination('1'), source('2'), destination('3')], 'Cross-profile move'),
  ).toThrow(expect.objectContaining({ message, ...refusal }));
  expect(audit.list()).toMatchObject([
    {
      profile: 'archive',
      operation: 'Cross-profile move',
      resource: 'Old films',
      status: 'blocked',
      detail: message,
    },
  ]);

  // With “archive” unlocked, the check gets as far as account 3, which has no profile name and is
  // therefore guarded under its label, “Server”.
  profiles.unlock('archive', 5);
  expect(() => assertAllowed([source('2'), destination('3')], 'Cross-profile move')).toThrow(
    'The destination profile “Server”',
  );
});
