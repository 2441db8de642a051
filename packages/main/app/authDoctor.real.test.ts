/*
 * Signs in by several ways and checks that the Auth Doctor calls each resulting session healthy.
 * Each case builds its own program over a temporary folder, sends requests through that program's
 * registry, signs in, then asks for a diagnosis of the active session. The AWS started as the
 * module loads is shared by the cases, while the sign-in to a compatible server starts a server of
 * its own. What a case starts is ended through `onTestFinished`, so it goes away even when an
 * expectation fails.
 */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { CreateBucketCommand } from '@aws-sdk/client-s3';
import { AssumeRoleCommand, STSClient } from '@aws-sdk/client-sts';
import { keySignInRequests } from '@corvane/bridge/connections/signIn.ts';
import { signInRequests } from '@corvane/bridge/sign-in/requests.ts';
import { RequestRegistry } from '@corvane/shell/requests/registry.ts';
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { IdentityCenter } from '../../../test/aws/identityCenter.ts';
import { startBenchServer } from '../../../test/bench/s3Server.ts';
import { answerCliLogin, standInResources } from '../../../test/support/awsCliStandIn/index.ts';
import { startAwsForTests } from '../../../test/support/awsForTests.ts';
import { temporaryFolder } from '../../../test/support/temporaryFolder.ts';
import { SessionOperationBarrier } from '../connections/index.ts';
import { clientOf } from '../testing/testClient.ts';
import { storesIn, TestKeyring } from '../testing/testStores.ts';
import { browserSignInFeatures, connectionFeatures, createConnections } from './connections.ts';
import type { Program } from './program.ts';

/**
 * Awaited at the top level, because the hook below and the sign-ins use it without waiting for it
 * themselves.
 */
const aws = await startAwsForTests();
beforeAll(() => aws.client().send(new CreateBucketCommand({ Bucket: 'photos' })));

/** The program as far as it signs in. */
function startProgram() {
  const userDataFolder = temporaryFolder();
  const requests = new RequestRegistry();
  const shell = {
    ...storesIn(userDataFolder),
    name: 'Corvane',
    version: '1.0',
    packaged: false,
    userDataFolder,
    requests,
    secureStorage: new TestKeyring(),
    system: { openExternal: async () => {} },
  };
  const connections = createConnections(
    shell as never,
    { get: () => null } as never,
    new SessionOperationBarrier(),
  );
  // Features are picked by their display names, so renaming one can drop it from this test. The
  // pattern takes "Access-key sign-in", "IAM Identity Center", "AWS CLI login" and "Auth Doctor".
  // Others, such as "Network settings", read parts of the program that are not given here.
  for (const { name, register } of [...connectionFeatures, ...browserSignInFeatures])
    if (/sign-in|Center|CLI|Doctor/.test(name)) register({ shell, connections } as unknown as Program);
  onTestFinished(() => connections.signIn.endSession());
  return clientOf(requests, { ...keySignInRequests, ...signInRequests });
}
type Api = ReturnType<typeof startProgram>;

const portal = { startUrl: 'https://work.awsapps.com/start', region: 'eu-west-1' };
const reader = { accountId: '123456789012', roleName: 'Reader', region: 'us-east-1', profileName: 'Work' };

async function signInToPortal(api: Api): Promise<unknown> {
  const { accountId } = reader;
  const account = { accountId, accountName: 'Main', emailAddress: 'main@example.com', roles: ['Reader'] };
  const center = await IdentityCenter.start(aws, { [portal.startUrl]: [account] });
  onTestFinished(() => center[Symbol.asyncDispose]());
  for (const [name, value] of Object.entries(center.env)) vi.stubEnv(name, value);
  const start = await api.startSSOAuth(portal);
  if (!start.success) return start;
  // The decision is made before the polling starts, so that the poll has an approval to find.
  center.decide(start.userCode, 'approved');
  await api.pollSSOToken(start);
  return await api.resolveSSOCredentials(reader);
}

async function signInByBrowser(api: Api): Promise<unknown> {
  vi.stubEnv('PATH', `${join(standInResources, 'aws-cli', 'dist')}:${process.env.PATH}`);
  const sts = new STSClient({});
  const role = { RoleArn: 'arn:aws:iam::123456789012:role/Developer', RoleSessionName: 'ada' };
  const { Credentials: keys, AssumedRoleUser: user } = await sts.send(new AssumeRoleCommand(role));
  sts.destroy();
  const login = { region: 'us-east-1', profileName: 'work' };
  const start = await api.startCLILogin(login);
  await answerCliLogin((start as { url: string }).url, {
    arn: user!.Arn!,
    accessKeyId: keys!.AccessKeyId!,
    secretAccessKey: keys!.SecretAccessKey!,
    sessionToken: keys!.SessionToken,
    expiresAt: keys!.Expiration!.toISOString(),
  });
  const isDone = async () => (await api.checkCLILoginStatus(login)) as { authenticated: boolean };
  // The login completes apart from the answer given to its page, so the status is asked for
  // repeatedly, for up to ten seconds, before the credentials are fetched.
  await expect.poll(isDone, { timeout: 10_000 }).toMatchObject({ authenticated: true });
  return await api.getCLICredentials(login);
}

async function signInToCompatibleServer(api: Api): Promise<unknown> {
  const { endpoint, region, credentials, stop } = await startBenchServer({ buckets: { photos: {} } });
  onTestFinished(stop);
  return await api.loginWithCredentials({ ...credentials, regionType: region, endpointUrl: endpoint });
}

const hasAwsCli = ['/usr/local/bin/aws', '/opt/homebrew/bin/aws', '/usr/bin/aws'].some(existsSync);

const signIns: [how: string, signIn: (api: Api) => Promise<unknown>][] = [
  [
    'with access keys',
    (api: Api) => api.loginWithCredentials({ ...aws.credentials, regionType: 'us-east-1' }),
  ],
  ['through IAM Identity Center', signInToPortal],
  ['to a compatible server', signInToCompatibleServer],
];
// An `aws` in one of the three places above leaves this case out, as does Windows.
if (!hasAwsCli && process.platform !== 'win32') signIns.push(['with the AWS CLI', signInByBrowser]);

test.each(signIns)('Auth Doctor calls a sign-in %s healthy', async (_, signIn) => {
  const api = startProgram();
  // Checked before the diagnosis, so a failed sign-in shows up as such and not as a bad report.
  expect(await signIn(api)).toMatchObject({ success: true });
  const reply = await api.authDoctorRun({ target: 'active' });
  expect(reply).toMatchObject({ success: true, result: { overall: 'healthy' } });
});
