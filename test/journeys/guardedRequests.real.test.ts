/*
 * Starts the app with prepared user data folders or a signed-in session, and calls its api from
 * within the window to see which requests are let through. Two tests write the settings file
 * before the launch, once with a read-only profile and once cut off in the middle, and look at the
 * files again after the app has closed. The third ends the session and watches what the window is
 * told. One local AWS serves them all.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type LocalAws, startLocalAws } from '../aws/index.ts';
import { launchApp } from '../support/launchApp.ts';

let aws: LocalAws;
beforeAll(async () => {
  aws = await startLocalAws();
});
afterAll(() => aws.stop());

/**
 * This is a function because aws gets its value only in beforeAll; reading aws.env while the
 * module loads would throw.
 */
const signedIn = () => ({ ...aws.env, CORVANE_DEMO_SESSION: '1' });

it('refuses changes on a read-only profile, remembers them, and still lists', async () => {
  const userDataDir = mkdtempSync(join(tmpdir(), 'corvane-read-only-'));
  const store = join(userDataDir, 'zavu-2026-workbench.json');
  writeFileSync(store, JSON.stringify({ profileGuards: { demo: { readOnly: true, explicit: true } } }));
  // The block closes the app at its end, before the audit log is read and the folder removed.
  {
    await using app = await launchApp({ userDataDir, env: signedIn() });
    expect(
      await app.page.evaluate(() => api.createFolder({ bucketName: 'photos', folderKey: 'new' })),
    ).toMatchObject({
      success: false,
      code: 'READ_ONLY_PROFILE',
    });
    // This AWS has no buckets, so an empty list with success is the full answer and shows that
    // reading is still allowed.
    expect(await app.page.evaluate(() => api.refreshBuckets())).toEqual({ success: true, buckets: [] });
  }
  // The log holds one JSON object a line, and the refused createFolder must be the first. With an
  // empty file JSON.parse('') throws and the test fails.
  const [entry = ''] = readFileSync(join(userDataDir, 'audit-log.ndjson'), 'utf8').split('\n');
  expect(JSON.parse(entry)).toMatchObject({
    profile: 'demo',
    operation: 'createFolder',
    resource: 'photos',
    status: 'blocked',
  });
  rmSync(userDataDir, { recursive: true, maxRetries: 3 });
});

it('starts with a damaged list of read-only profiles, but lets no change through', async () => {
  const userDataDir = mkdtempSync(join(tmpdir(), 'corvane-damaged-'));
  const store = join(userDataDir, 'zavu-2026-workbench.json');
  writeFileSync(store, '{"profileGuards": {"demo"');
  {
    await using app = await launchApp({ userDataDir, env: signedIn() });
    // Here the call rejects instead of answering with success: false, so the catch inside the page
    // turns the error into its message.
    const refusal = app.page.evaluate(() =>
      api.createFolder({ bucketName: 'photos', folderKey: 'new' }).catch((error) => error.message),
    );
    expect(await refusal).toBe(`The settings file ${store} is damaged.`);
    expect(await app.page.evaluate(() => api.refreshBuckets())).toMatchObject({ success: true });
  }
  // The damaged text must still be there unchanged: starting the app may not replace it with fresh
  // settings.
  expect(readFileSync(store, 'utf8')).toBe('{"profileGuards": {"demo"');
  rmSync(userDataDir, { recursive: true, maxRetries: 3 });
});

it('ends the session on a logout', async () => {
  await using app = await launchApp({ env: signedIn() });
  const told = await app.page.evaluate(async () => {
    // The listener is registered before the logout, or the event could pass unheard. The array
    // below is evaluated from left to right, so the buckets are asked for only after the session
    // has ended.
    const changed = new Promise((resolve) => api.onAccountAuthChanged(resolve));
    return [await api.logoutSession(), await changed, await api.refreshBuckets()];
  });
  expect(told).toEqual([
    { success: true, signedOut: true, mode: 'account' },
    { available: false, authenticated: false },
    { success: false, error: 'No active AWS session.' },
  ]);
});
