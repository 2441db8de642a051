/*
 * Drives the launched app against a local AWS through the sign-ins named on the command line, and
 * prints what happens to folder syncing meanwhile. Each step signs in, saves a profile for a
 * folder of its own, writes files there and waits for their keys in the bucket. Between files it
 * changes the sign-in, to see whether uploads stop and go on again. Nothing is asserted: the
 * outcome is read from the timed log. The steps share one app and one bucket, so a later step
 * starts with the profiles and the sign-in that earlier ones left.
 */
import { mkdirSync, mkdtempSync, writeFileSync, readdirSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { CreateBucketCommand, ListMultipartUploadsCommand, ListObjectsV2Command } from '@aws-sdk/client-s3';
import { AssumeRoleCommand, STSClient } from '@aws-sdk/client-sts';
import { IdentityCenter } from './aws/identityCenter.ts';
import { startLocalAws } from './aws/index.ts';
import { launchApp } from './support/launchApp.ts';
import { answerCliLogin, renewCliLogin, standInResources } from './support/awsCliStandIn/index.ts';

const aws = await startLocalAws();
const client = aws.client();
await client.send(new CreateBucketCommand({ Bucket: 'photos' }));
const startUrl = 'https://corvane.awsapps.test/start';
const account = { accountId: '123456789012', accountName: 'Main', emailAddress: 'main@corvane.test' };
const center = await IdentityCenter.start(aws, { [startUrl]: [{ ...account, roles: ['Admin', 'Reader'] }] });
const home = mkdtempSync(join(tmpdir(), 'zz-signins-'));
/**
 * An empty xdg-open, put first in PATH below, is found before the system's, so that a program
 * which looks it up there opens no browser.
 */
const bin = join(home, 'bin'); mkdirSync(bin); writeFileSync(join(bin, 'xdg-open'), '#!/bin/sh\n', { mode: 0o755 });
const path = [bin, join(standInResources, 'aws-cli', 'dist'), process.env.PATH].join(':');
const app = await launchApp({ env: { ...aws.env, ...center.env, PATH: path } });
const { page } = app;
const t0 = performance.now();
const log = (...a: unknown[]) => console.log(`[${((performance.now() - t0) / 1000).toFixed(1)}]`, ...a.map((x) => (typeof x === 'string' ? x : JSON.stringify(x))));
const keysIn = async () => ((await client.send(new ListObjectsV2Command({ Bucket: 'photos' }))).Contents ?? []).map(({ Key }) => Key);
const folderOf = (name: string) => { const f = join(home, name); mkdirSync(f, { recursive: true }); return f; };
/**
 * The function runs in the page, where `api` is a global, so names and arguments have to be passed
 * along and must be serializable.
 */
const call = (name: string, ...args: unknown[]) => page.evaluate(([name, args]) => (api as any)[name as string](...(args as unknown[])), [name, args] as const) as Promise<any>;
/**
 * The id is also the folder's name and the prefix, which is why file a of profile sso is awaited
 * as sso/a. Fields in `more` replace the ones before them.
 */
const profile = (id: string, more = {}) => ({ id, name: id, localPath: folderOf(id), bucketName: 'photos', s3Prefix: id, region: 'us-east-1', enabled: true, autoSync: true, excludePatterns: [], deleteRemoteOnLocalDelete: true, notificationsEnabled: true, ...more });
const brief = async () => ((await call('folderSyncGetProfiles')).profiles as any[]).map((p) => `${p.id}:${p.lastSyncStatus}:${p.lastSyncError}:${p.accountIdentifier}`);
/**
 * A timeout is logged and not thrown, so the rest of the step still runs and shows its state. The
 * condition is tried at once and then every 200 ms.
 */
const until = async (what: string, test: () => Promise<boolean>, ms = 30000) => { const t = performance.now(); while (!(await test())) { if (performance.now() - t > ms) { log('TIMEOUT', what); return; } await delay(200); } log('ok', what, Math.round(performance.now() - t)); };
const has = (key: string) => async () => (await keysIn()).includes(key);
try {
  // The order of the steps is that of the code, whatever the order of the arguments. Without
  // arguments the app is only started and closed.
  const steps = process.argv.slice(2);
  if (steps.includes('sso')) {
    center.lifetimes.roleKeys = 40;
    const start = await call('startSSOAuth', { startUrl, region: 'us-east-1' });
    // The approval needs the code that the start returned, and is given before the poll that asks
    // for the token.
    center.decide(start.userCode, 'approved');
    log(await call('pollSSOToken', start).then((r) => r.success));
    const role = (roleName: string) => call('resolveSSOCredentials', { ...account, roleName, region: 'us-east-1', profileName: roleName, startUrl, ssoRegion: 'us-east-1' });
    log(await role('Admin').then((r) => [r.success, r.error, (r.expiresAt - Date.now()) / 1000]));
    writeFileSync(join(folderOf('sso'), 'a'), 'a');
    log('saved', await call('folderSyncSaveProfile', profile('sso')).then((r) => r.error));
    log(await call('folderSyncSyncNow', 'sso'));
    await until('first', has('sso/a'));
    log(await brief());
    // File b is written only after this wait, so that its upload falls after the renewal that the
    // label below names.
    await delay(45000);
    writeFileSync(join(home, 'sso', 'b'), 'b');
    await until('after renewal', has('sso/b'));
    log(await brief(), await call('getSessionStatus').catch(() => ''));
    log('other role', await role('Reader').then((r) => [r.success, r.error]), await brief());
    writeFileSync(join(home, 'sso', 'c'), 'c');
    // That something is not uploaded can't be polled for, so it waits a fixed time and then prints
    // the keys: c should be missing until the first role is back.
    await delay(8000);
    log('nothing of c:', await keysIn());
    log('back', await role('Admin').then((r) => r.success));
    await until('c when back', has('sso/c'));
    log(await brief());
  }
  const { accessKeyId, secretAccessKey } = aws.credentials;
  const login = async (more = {}) => { const t = performance.now(); const r = await call('loginWithCredentials', { accessKeyId, secretAccessKey, regionType: 'us-east-1', profileName: 'keys', ...more }); log('login', r.success, r.error ?? '', Math.round(performance.now() - t), 'ms'); };
  if (steps.includes('server')) {
    await login();
    writeFileSync(join(folderOf('keys'), 'a'), 'a');
    log('saved', await call('folderSyncSaveProfile', profile('keys')).then((r) => r.error));
    await call('folderSyncSyncNow', 'keys');
    await until('first', has('keys/a'));
    // The same keys, now with an endpoint: only the endpoint and the profile name differ from the
    // sign-in under which a was uploaded.
    await login({ endpointUrl: aws.endpoint, profileName: 'server' });
    log('at server', await brief(), await call('folderSyncSyncNow', 'keys'));
    writeFileSync(join(home, 'keys', 'b'), 'b');
    await delay(8000);
    log('nothing of b', await keysIn());
    // Three sign-ins in a row, ending with the one that the profile was saved under, so b is
    // awaited after a quick change there and back.
    await login(); await login({ endpointUrl: aws.endpoint, profileName: 'server' }); await login();
    await until('b when back', has('keys/b'));
    log(await brief());
  }
  if (steps.includes('logout')) {
    await login();
    // The second round repeats the logout while requests hang. Each round has its own id, bigfalse
    // or bigtrue, so the parts of the first don't count as those of the second.
    for (const hang of [false, true]) {
      const id = `big${hang}`;
      writeFileSync(join(folderOf(id), 'film'), Buffer.alloc(200 * 1024 ** 2, id));
      log('saved', await call('folderSyncSaveProfile', profile(id)).then((r) => r.error));
      // Slowed parts keep the film of 200 MiB on its way long enough for the logout to come in the
      // middle of it.
      const end = aws.fault({ operation: 'UploadPart' }, { delay: 1500 });
      await call('folderSyncSyncNow', id);
      await until('parts', async () => aws.requests({ operation: 'UploadPart' }).some(({ key }) => key === `${id}/film`));
      await delay(1500);
      const end2 = hang ? aws.fault({}, { delay: 100_000 }) : () => {};
      const t = performance.now();
      log('logout', hang ? 'hung' : '', await call('logoutSession'), Math.round(performance.now() - t), 'ms');
      // Both faults end before the listing, which goes to the same server and could be held up
      // too.
      end(); end2();
      // Prints the multipart uploads still open after the logout; the same listing follows once
      // the film is complete.
      log((await client.send(new ListMultipartUploadsCommand({ Bucket: 'photos' }))).Uploads?.map((u) => u.Key));
      log(await brief());
      if (hang) { await delay(1000); log('again', await call('logoutSession')); }
      await login();
      await until('sent', has(`${id}/film`), 60000);
      log((await client.send(new ListMultipartUploadsCommand({ Bucket: 'photos' }))).Uploads?.map((u) => u.Key));
    }
  }
  if (steps.includes('cli')) {
    const sts = new STSClient({ endpoint: aws.endpoint, region: 'us-east-1', credentials: aws.credentials });
    // The minutes only set the expiry that is handed on with the keys: 60 gives a time one hour
    // from now. The request to STS names no duration.
    const keysFor = async (minutes: number, name = 'Dev') => {
      const { Credentials, AssumedRoleUser } = await sts.send(new AssumeRoleCommand({ RoleArn: `arn:aws:iam::123456789012:role/${name}`, RoleSessionName: 'x' }));
      return { arn: AssumedRoleUser!.Arn!, accessKeyId: Credentials!.AccessKeyId!, secretAccessKey: Credentials!.SecretAccessKey!, sessionToken: Credentials!.SessionToken, expiresAt: new Date(Date.now() + minutes * 60000).toISOString() };
    };
    const start = await call('startCLILogin', { profileName: 'Cli', region: 'us-east-1' });
    log(start.success, start.error ?? '');
    await answerCliLogin(start.url, await keysFor(60));
    await until('cli', async () => (await call('checkCLILoginStatus', { profileName: 'Cli' })).authenticated);
    log(await call('getCLICredentials', { profileName: 'Cli', region: 'us-east-1' }));
    writeFileSync(join(folderOf('cli'), 'a'), 'a');
    writeFileSync(join(home, 'cli', 'film'), Buffer.alloc(120 * 1024 ** 2, 'x'));
    log('saved', await call('folderSyncSaveProfile', profile('cli')).then((r) => r.error));
    await call('folderSyncSyncNow', 'cli');
    await until('first', has('cli/film'));
    log(await brief());
    // Signing in with plain keys replaces the CLI sign-in. File b is written after the CLI's keys
    // have been fetched again, and its upload shows whether the profile goes on.
    await login();
    log(await brief());
    const again = await call('getCLICredentials', { profileName: 'Cli', region: 'us-east-1' });
    log(again.success, again.error ?? '');
    writeFileSync(join(home, 'cli', 'b'), 'b');
    await until('b back', has('cli/b'));
    log(await brief());
  }
  log(app.main.output().slice(-4000));
} catch (error) { log('FAILED', String((error as Error).stack), app.main.output().slice(-3000)); }
// The app goes first, while the servers that it talks to are still there.
await app.close().catch((e) => log(String(e)));
await center[Symbol.asyncDispose]();
await aws.stop();
process.exit();
