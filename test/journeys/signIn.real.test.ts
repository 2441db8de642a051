/*
 * Signs in to a local AWS by calling the app's own interface from its page: with access keys,
 * through IAM Identity Center and with a profile. The first test restarts the app on one data
 * folder and searches files and outputs for the secret key. The second goes through failing
 * sign-ins and then lets one of them succeed. The third takes the steps of a device authorization
 * in order and ends with a profile that it creates and deletes. They share one server, started
 * before the first and stopped after the last.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { CreateBucketCommand } from '@aws-sdk/client-s3';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { IdentityCenter } from '../aws/identityCenter.ts';
import { type LocalAws, startLocalAws } from '../aws/index.ts';
import { makeCertificate } from '../support/certificates.ts';
import { withKeyring } from '../support/keyring.ts';
import { launchApp, type RunningApp } from '../support/launchApp.ts';
import { passOnTo, startTlsServer } from '../support/tlsServers.ts';

/**
 * The server is started with this key too, for a key it does not know is answered as nonexistent
 * instead of expired.
 */
const expired = {
  accessKeyId: 'ASIAEXPIREDKEY000000',
  secretAccessKey: 'expired',
  sessionToken: 'expired token',
  expiration: new Date(0),
};
let aws: LocalAws;
beforeAll(async () => {
  aws = await startLocalAws({ accessKeys: [expired] });
  await aws.client().send(new CreateBucketCommand({ Bucket: 'photos' }));
});
afterAll(() => aws.stop());

const signedIn = { success: true, buckets: ['photos'] };
/**
 * The function runs inside the page and cannot see variables from here, so the keys travel as an
 * argument. They are spread last and win over the defaults: a given regionType of 'Frankfurt'
 * replaces us-east-1.
 */
const signIn = (app: RunningApp, keys: object) =>
  app.page.evaluate(
    (given) =>
      api.loginWithCredentials({ regionType: 'us-east-1', accessKeyId: '', secretAccessKey: '', ...given }),
    keys,
  );

describe.runIf(process.platform === 'linux')('with the keyring of the system', () => {
  it('stays signed in over a restart until the user signs out, and leaves no secret anywhere', async () => {
    await withKeyring(async (keyring) => {
      const userDataDir = mkdtempSync(join(tmpdir(), 'corvane-sign-in-'));
      const launch = () => launchApp({ userDataDir, env: { ...keyring.env, ...aws.env } });
      const { accessKeyId, secretAccessKey } = aws.credentials;
      const outputs: string[] = [];
      {
        // The app is closed at the end of this block, so the next launch is a real restart on the
        // same data folder.
        await using app = await launch();
        expect(await signIn(app, aws.credentials)).toEqual(signedIn);
        const account = { id: 'work', label: 'Work', authMethod: 'accessKey' as const, accessKeyId };
        expect(
          await app.page.evaluate((saved) => api.secureStoreSaveAccounts([saved]), account),
        ).toMatchObject({ success: true, storage: { available: true, persistence: 'os-protected' } });
        outputs.push(app.main.output());
      }
      {
        await using app = await launch();
        // Behind the question to new users, if that has come already.
        const bucket = { name: 'Select bucket: photos', includeHidden: true };
        await app.page.getByRole('button', bucket).waitFor();
        // The files are searched while the app is signed in, and once more after it has closed,
        // since files may also be written on the way out.
        expect(filesWith(userDataDir, secretAccessKey)).toEqual([]);
        expect(await app.page.evaluate(() => api.logoutSession())).toMatchObject({ success: true });
        expect(await app.page.evaluate(() => api.refreshBuckets())).toMatchObject({ success: false });
        expect(await app.page.evaluate(() => api.secureStoreActivateCredentials())).toEqual({
          success: false,
          error: 'Stored credentials are unavailable. Please authenticate again.',
        });
        // The saved account had taken over the keys of the session, and keeps them.
        expect(await app.page.evaluate(() => api.secureStoreActivateAccount('work'))).toEqual(signedIn);
        outputs.push(app.main.output());
      }
      expect(filesWith(userDataDir, secretAccessKey)).toEqual([]);
      expect(outputs.join()).not.toContain(secretAccessKey);
      rmSync(userDataDir, { recursive: true, maxRetries: 3 });
    });
  });
});

it('says in the words of AWS or its own why a sign-in fails', async () => {
  await using server = await startTlsServer(
    makeCertificate({ name: 'storage', hosts: ['localhost'] }),
    passOnTo(aws.endpoint),
  );
  // The same keys, but sent through a TLS server whose certificate is self-signed. That fails in
  // the list below and works once an exception has been made for the endpoint.
  const compatibleServer = { ...aws.credentials, endpointUrl: `https://localhost:${server.port}` };
  await using app = await launchApp({ env: aws.env });
  // The first three answers judge the keys, the next two come from a connection that fails, and
  // the last one is about a region name that does not exist.
  const failures: [keys: object, error: string | RegExp][] = [
    [
      { ...aws.credentials, accessKeyId: 'AKIANOBODY' },
      'The AWS Access Key Id you provided does not exist in our records.',
    ],
    [{ ...aws.credentials, secretAccessKey: 'wrong' }, /^The request signature we calculated does not match/],
    [expired, 'The provided token has expired.'],
    [{ ...aws.credentials, endpointUrl: 'https://127.0.0.1:9' }, /ECONNREFUSED/],
    [compatibleServer, /self-signed certificate$/],
    [{ ...aws.credentials, regionType: 'Frankfurt' }, 'Invalid AWS region: Frankfurt'],
  ];
  for (const [keys, error] of failures) {
    expect(await signIn(app, keys)).toMatchObject({
      success: false,
      error: typeof error === 'string' ? error : expect.stringMatching(error),
    });
  }

  const trusted = await app.page.evaluate(
    (endpoint) =>
      api.networkSettingsSetEndpointTls({ endpoint, allowSelfSigned: true, acknowledgeInsecure: true }),
    compatibleServer.endpointUrl,
  );
  expect(trusted).toMatchObject({ success: true });
  expect(await signIn(app, compatibleServer)).toMatchObject({
    ...signedIn,
    compatibleEndpoint: { endpoint: compatibleServer.endpointUrl, forcePathStyle: true },
    compatibleProfile: { id: 'minio', confidence: 'detected' },
  });
});

it('signs in through IAM Identity Center, and with a profile of the AWS files', async () => {
  const startUrl = 'https://corvane.awsapps.test/start';
  const account = { accountId: '123456789012', accountName: 'Work', emailAddress: 'work@corvane.test' };
  // The roles are given apart from the account because the listing further down must equal the
  // account without them.
  await using center = await IdentityCenter.start(aws, { [startUrl]: [{ ...account, roles: ['Admin'] }] });
  // A home folder of its own keeps the profile created below out of the AWS files of whoever runs
  // the test.
  const home = mkdtempSync(join(tmpdir(), 'corvane-home-'));
  await using app = await launchApp({ env: { ...aws.env, ...center.env, HOME: home } });

  const start = await app.page.evaluate(
    (url) => api.startSSOAuth({ startUrl: url, region: 'us-east-1' }),
    startUrl,
  );
  if (!start.success) throw new Error(start.error);
  const { deviceCode } = start;
  const poll = () => app.page.evaluate((code) => api.pollSSOToken({ deviceCode: code }), deviceCode);
  // Nobody has decided yet, so the first poll must report that. The decision is made under the
  // user code, while polling goes by the device code.
  expect(await poll()).toEqual({ success: false, error: 'AUTHORIZATION_PENDING' });
  center.decide(start.userCode, 'approved');
  expect(await poll()).toMatchObject({ success: true });
  expect(await app.page.evaluate(() => api.listSSOAccounts())).toEqual({
    success: true,
    accounts: [account],
  });
  const role = { accountId: account.accountId, roleName: 'Admin', region: 'us-east-1' };
  expect(await app.page.evaluate((chosen) => api.resolveSSOCredentials(chosen), role)).toMatchObject({
    success: true,
    session: { credentialType: 'sso' },
  });
  expect(await app.page.evaluate(() => api.getAwsSessionStatus())).toMatchObject({
    session: { authMethod: 'sso', expiresAt: expect.any(Number) },
  });

  const profile = {
    profileName: 'work',
    accessKey: aws.credentials.accessKeyId,
    secretKey: aws.credentials.secretAccessKey,
    region: 'us-east-1',
  };
  expect(await app.page.evaluate((created) => api.createAwsProfile(created), profile)).toEqual({
    success: true,
  });
  expect(await app.page.evaluate(() => api.loginWithAwsProfile({ profileName: 'work' }))).toEqual(signedIn);
  // The session in use comes from this profile, so deleting it signs the app out as well, and the
  // refresh after it has to fail.
  expect(await app.page.evaluate(() => api.deleteAwsProfile({ profileName: 'work' }))).toEqual({
    success: true,
    deactivated: true,
  });
  expect(await app.page.evaluate(() => api.refreshBuckets())).toMatchObject({ success: false });
  rmSync(home, { recursive: true });
});

/** The files below a folder that hold a text as it is or in one of the usual disguises. */
function filesWith(folder: string, text: string): string[] {
  // The base64 form drops its last four characters, because the last group depends on padding and
  // on what follows. A text of 40 bytes gives 56 characters, of which 52 are sought. The text must
  // be longer than three bytes: otherwise nothing is left, and an empty buffer is found in every
  // file. The last form is the inside of a JSON string with its slashes escaped.
  const forms = [
    Buffer.from(text),
    Buffer.from(text, 'utf16le'),
    Buffer.from(Buffer.from(text).toString('base64').slice(0, -4)),
    Buffer.from(JSON.stringify(text).slice(1, -1).replaceAll('/', '\\/')),
  ];
  return readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .map((name) => join(folder, name))
    .filter((path) => {
      // The listing contains folders too, and a running app may remove a file before it is looked
      // at. The stat then gives undefined instead of throwing, and the path is skipped.
      if (!statSync(path, { throwIfNoEntry: false })?.isFile()) return false;
      const content = readFileSync(path);
      return forms.some((form) => content.includes(form));
    });
}
