/*
 * Runs whole diagnoses against servers, proxies and certificates that live on this computer, and
 * checks which finding comes first, what advice it gives and what is sent to whom. The `troubles`
 * table holds most causes: each entry breaks one thing, and one shared test expects it to be
 * named, mends it and expects a healthy second run. The AWS server is shared by all tests, while
 * the home folder and the doctor are new for each. Environment variables steer where AWS is looked
 * for, so a test that redirects them puts them back itself.
 */
import { once } from 'node:events';
import { mkdirSync, writeFileSync } from 'node:fs';
import { type AddressInfo, createServer } from 'node:net';
import { dirname, join } from 'node:path';
import {
  CreateTokenCommand,
  RegisterClientCommand,
  SSOOIDCClient,
  StartDeviceAuthorizationCommand,
} from '@aws-sdk/client-sso-oidc';
import type { DiagnosisRequest } from '@corvane/bridge/sign-in/authDoctor.ts';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { IdentityCenter } from '../../../../test/aws/identityCenter.ts';
import { startBenchServer } from '../../../../test/bench/s3Server.ts';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { makeCertificate } from '../../../../test/support/certificates.ts';
import { startConnectProxy } from '../../../../test/support/connectProxy.ts';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { passOnTo, startTlsServer } from '../../../../test/support/tlsServers.ts';
import { ssoCacheFilePath } from '../../connections/index.ts';
import { TestAuthDoctor } from './testAuthDoctor.ts';

/**
 * The AWS server is told of this key, so it can refuse it as ended and not as unknown. The date is
 * that of 1970, which is past by any clock.
 */
const expired = {
  accessKeyId: 'ASIAPAST',
  secretAccessKey: 'past',
  sessionToken: 'past',
  expiration: new Date(0),
};
const aws = await startAwsForTests({ accessKeys: [expired] });
const { credentials: keys } = aws;
const company = makeCertificate({ name: 'Company CA', ca: true });
/**
 * One certificate covers both a compatible server and a host name of AWS, so the same TLS server
 * can play either part.
 */
const hosts = ['storage', 's3.us-east-1.amazonaws.com'];
const certificate = makeCertificate({ name: 'server', hosts, issuer: company });

let home: string;
let doctor: TestAuthDoctor;
// The variables are set before the doctor is made, so that it finds the profiles of the temporary
// home and not those of whoever runs the tests. Vitest calls the returned function after each
// test.
beforeEach(() => {
  home = temporaryFolder();
  vi.stubEnv('HOME', home);
  vi.stubEnv('AWS_CONFIG_FILE', join(home, '.aws', 'config'));
  doctor = new TestAuthDoctor(home, keys);
  return () => doctor[Symbol.dispose]();
});

/** Keeps something running until the test is over. */
async function during<Resource extends AsyncDisposable>(starting: Promise<Resource>): Promise<Resource> {
  const resource = await starting;
  // Registered only after the start has succeeded, as there is nothing to dispose of otherwise.
  onTestFinished(() => resource[Symbol.asyncDispose]());
  return resource;
}

/** A compatible server, which can be reached through a proxy alone. */
async function connectThroughProxy() {
  // It only ends the TLS connection and passes the content on to the AWS server, which therefore
  // still judges keys and signatures.
  const server = await during(startTlsServer(certificate, passOnTo(aws.endpoint)));
  const proxy = await during(startConnectProxy());
  const endpoint = `https://storage:${server.port}`;
  const caBundlePath = join(home, 'company.pem');
  writeFileSync(caBundlePath, company.cert);
  // From here on everything needed is in place: keys, proxy and CA certificate. A caller then
  // takes away or replaces a single piece, and its `mend` puts that piece back.
  doctor.signIn(keys, endpoint);
  doctor.settings.setProxySettings({ mode: 'manual', url: proxy.url });
  doctor.settings.setEndpointTlsSettings({ endpoint, caBundlePath });
  return { endpoint, caBundlePath, proxy, host: `storage:${server.port}` };
}

/**
 * Each of these two gives a section that ends with a line break, so sections can be joined as they
 * are, and a further line added behind one belongs to that section.
 */
const keysIn = (name: string, { accessKeyId, secretAccessKey } = keys) =>
  `[profile ${name}]\naws_access_key_id = ${accessKeyId}\naws_secret_access_key = ${secretAccessKey}\n`;
const roleIn = (name: string, source: string) =>
  `[profile ${name}]\nrole_arn = arn:aws:iam::123456789012:role/reader\nsource_profile = ${source}\n`;
const work: DiagnosisRequest = { target: 'profile', profileName: 'work' };

/**
 * `label`, `summary` and `fix` are compared with the first check, while the rest steers the two
 * runs. Without `request` the doctor runs its default diagnosis, and without `again` the first
 * request is repeated.
 */
interface Trouble {
  /** Of the first red finding. */
  label: string;
  summary: string;
  fix: string;
  request?: DiagnosisRequest;
  /** Follows the fix. */
  mend: () => unknown;
  /** What is then asked. */
  again?: DiagnosisRequest;
}

/**
 * Each entry is a function because `doctor` and `home` exist only once a test has begun.
 * `aws.fault` takes effect when called and returns what ends it, so its result can serve as
 * `mend`. The clock entry sets the server 20.5 minutes ahead and expects the text to speak of 20.
 */
const troubles: [cause: string, make: () => Trouble | Promise<Trouble>][] = [
  [
    'a wrong secret',
    () => {
      // The ID stays valid, so the server knows the key and only the signature is wrong.
      doctor.signIn({ ...keys, secretAccessKey: 'mistyped' });
      return {
        label: 'Identity',
        summary: 'The secret access key does not belong to the access key ID.',
        fix: 'Sign in again with the secret that was issued with this ID. If it is lost, create a new access key.',
        mend: () => doctor.signIn(keys),
      };
    },
  ],
  [
    'an unknown key',
    () => {
      // The server was never given this ID, which separates this case from the wrong secret above.
      doctor.signIn({ ...keys, accessKeyId: 'AKIADELETED' });
      return {
        label: 'Identity',
        summary: 'This access key is unknown: it was mistyped, deactivated or deleted.',
        fix: 'Sign in again with an access key that is active.',
        mend: () => doctor.signIn(keys),
      };
    },
  ],
  [
    'an expired session',
    () => {
      doctor.signIn(expired);
      return {
        label: 'Identity',
        summary: 'The session has ended.',
        fix: 'Sign in again with new temporary keys.',
        mend: () => doctor.signIn(keys),
      };
    },
  ],
  [
    'a wrong clock',
    () => ({
      label: 'Clock',
      summary:
        'The clock of this computer is 20 minutes behind the server’s. Servers refuse requests from 5 minutes on.',
      fix: 'Let the system set the date and time of this computer by itself.',
      mend: aws.fault({}, { minutesAhead: 20.5 }),
    }),
  ],
  [
    'a host that is not found',
    () => {
      // The ending `.invalid` is reserved and never resolves, so this fails alike on every
      // network.
      doctor.signIn(keys, 'https://storage.invalid');
      return {
        label: 'Connection to storage.invalid',
        summary: 'The name of storage.invalid cannot be found.',
        fix: 'Check the spelling of the endpoint. A name inside a company needs its network or VPN.',
        mend: () => doctor.signIn(keys, aws.endpoint),
      };
    },
  ],
  [
    'a proxy that refuses',
    async () => {
      const { host, proxy } = await connectThroughProxy();
      // Nothing is expected to listen at this port, so the proxy itself is at fault and not the
      // server behind it.
      doctor.settings.setProxySettings({ mode: 'manual', url: 'http://127.0.0.1:9' });
      return {
        label: `Connection to ${host}`,
        summary: 'The proxy http://127.0.0.1:9 cannot be reached.',
        fix: 'Correct it, or turn it off, under “TLS & proxy settings”.',
        mend: () => doctor.settings.setProxySettings({ mode: 'manual', url: proxy.url }),
      };
    },
  ],
  [
    'a private certificate',
    async () => {
      const { endpoint, host, caBundlePath } = await connectThroughProxy();
      // Proxy and keys stay as they are. Only the company's CA is forgotten, so the chain of the
      // certificate ends at an authority nobody here knows.
      doctor.settings.removeEndpointTlsSettings(endpoint);
      return {
        label: `Connection to ${host}`,
        summary: `The certificate of ${host} comes from an authority that this computer does not trust.`,
        fix: 'Choose the CA certificate of the server under “TLS & proxy settings”.',
        mend: () => doctor.settings.setEndpointTlsSettings({ endpoint, caBundlePath }),
      };
    },
  ],
  [
    'a proxy that breaks the certificates of AWS',
    async () => {
      const { caBundlePath, host } = await connectThroughProxy();
      // Without an endpoint this is a session at AWS, and the variable below decides where AWS is
      // found.
      doctor.signIn(keys);
      // With port 4443, for example, `storage:4443` becomes `s3.us-east-1.amazonaws.com:4443`. A
      // host of AWS with a company's certificate points to something on the way, so the advice
      // differs from that for a private server.
      vi.stubEnv('AWS_ENDPOINT_URL', `https://${host.replace('storage', hosts[1]!)}`);
      // Put back to the shared server and not removed, since later tests look for AWS there.
      onTestFinished(() => void vi.stubEnv('AWS_ENDPOINT_URL', aws.endpoint));
      return {
        label: `Connection to ${host.replace('storage', hosts[1]!)}`,
        summary:
          'Something on the way, such as a company’s proxy or a virus scanner, shows a certificate of its own in place of that of AWS.',
        fix: 'Ask whoever runs it for its CA certificate, and start Corvane with the environment variable AWS_CA_BUNDLE set to that file.',
        mend() {
          // The CA stored by `connectThroughProxy` belongs to the `storage` endpoint alone, so AWS
          // needs it by this variable.
          vi.stubEnv('AWS_CA_BUNDLE', caBundlePath);
          onTestFinished(() => void vi.stubEnv('AWS_CA_BUNDLE', undefined));
        },
      };
    },
  ],
  [
    'a missing profile',
    () => ({
      request: work,
      label: 'Credentials',
      summary: 'Profile “work” is not defined in the AWS config or credentials file.',
      fix: 'Choose another profile, or add “work” to ~/.aws/config.',
      mend: () => doctor.configure(keysIn('work')),
    }),
  ],
  [
    'a chain in a circle',
    () => {
      // The chain goes from work to home and back to work. The summary names the profile where the
      // circle closes, and the fix the one whose source_profile closes it.
      doctor.configure(roleIn('work', 'home') + roleIn('home', 'work'));
      return {
        request: work,
        label: 'Credentials',
        summary: 'source_profile loop detected at “work”. The SDK refuses cyclic chains.',
        fix: 'Let source_profile of “home” name a profile that has credentials of its own, in ~/.aws/config.',
        // Now the chain ends: work leads to home, home to keys, and keys has credentials of its
        // own.
        mend: () => doctor.configure(roleIn('work', 'home') + roleIn('home', 'keys') + keysIn('keys')),
      };
    },
  ],
  [
    'MFA that is needed',
    () => {
      const device = 'mfa_serial = arn:aws:iam::123456789012:mfa/me\n';
      // The device line must follow the role directly, as behind the next heading it would belong
      // to the profile `keys`.
      doctor.configure(`${roleIn('work', 'keys')}${device}${keysIn('keys')}`);
      return {
        request: work,
        label: 'Credentials',
        summary: 'The role of this profile needs a code of your MFA device.',
        fix: 'Enter the six digits that the device shows, and run the diagnosis again.',
        // Nothing in the configuration is wrong. What was lacking is the code, which comes with
        // the second request.
        mend: () => {},
        again: { ...work, mfaCode: '123456' },
      };
    },
  ],
  [
    'a role that may not be taken',
    () => {
      // These profiles are in order. The refusal comes from the fault below, so ending that fault
      // is the whole remedy.
      doctor.configure(roleIn('work', 'keys') + keysIn('keys'));
      const role = 'arn:aws:iam::123456789012:role/reader';
      const message = `User: arn:aws:iam::123456789012:user/ada is not authorized to perform: sts:AssumeRole on resource: ${role}`;
      return {
        request: work,
        label: 'Credentials',
        summary: 'You may not take the role “reader”.',
        fix: 'Ask whoever manages the role to add you to its trust policy, and to allow you sts:AssumeRole.',
        mend: aws.fault('AssumeRole', { status: 403, code: 'AccessDenied', message }),
      };
    },
  ],
  [
    'a compatible server with the wrong Region',
    async () => {
      const server = await during(startBenchServer({ region: 'garage' }));
      // The keys are right for this server, so only the Region can be what it refuses.
      doctor.signIn(server.credentials, server.endpoint);
      return {
        request: { target: 'active', includeCompatibleRequest: true },
        label: 'Identity',
        summary: 'The server expects the Region “garage”, not “us-east-1”.',
        fix: 'Connect again with the Region “garage”.',
        mend: () => doctor.moveTo('garage'),
      };
    },
  ],
];

test.each(troubles)('names %s first, and following its advice ends it', async (_, make) => {
  // What remains in `expected` is the label, the summary and the fix.
  const { request, mend, again = request, ...expected } = await make();
  const { checks, overall, report } = await doctor.run(request);
  // The first place matters: the finding that explains the trouble must stand before whatever else
  // the doctor reports.
  expect(checks[0]).toMatchObject({ ...expected, status: 'fail' });
  expect(overall).toBe('failing');
  expect(report).toContain(`Fix: ${expected.fix}`);
  await mend();
  // Asking for healthy, and not just for the absence of the first finding, shows that the advice
  // was enough and hid no second trouble.
  expect(await doctor.run(again)).toMatchObject({ overall: 'healthy' });
});

/**
 * The portal, the cached token and the profile must all name this same address to belong together.
 */
const startUrl = 'https://work.awsapps.com/start';

/** Does what `aws sso login` does, with a user who agrees. */
async function logInToPortal(center: IdentityCenter, session: string): Promise<void> {
  // The client finds the local portal by the variables of `center.env`, so these must be set
  // before this function is called.
  const client = new SSOOIDCClient({ region: 'eu-west-1' });
  const { clientId, clientSecret } = await client.send(
    new RegisterClientCommand({ clientName: 'cli', clientType: 'public' }),
  );
  const { deviceCode, userCode } = await client.send(
    new StartDeviceAuthorizationCommand({ clientId, clientSecret, startUrl }),
  );
  // The approval has to come before the token is asked for, as a code that is still undecided
  // yields none.
  center.decide(userCode!, 'approved');
  const grantType = 'urn:ietf:params:oauth:grant-type:device_code';
  const token = await client.send(new CreateTokenCommand({ clientId, clientSecret, grantType, deviceCode }));
  client.destroy();
  // The file name derives from the name of the sso-session, so `session` must be the one that the
  // profile refers to.
  const file = ssoCacheFilePath(session, home);
  mkdirSync(dirname(file), { recursive: true });
  // One hour ahead, in the ISO form that the cache file holds.
  const expiresAt = new Date(Date.now() + 3_600_000).toISOString();
  writeFileSync(
    file,
    JSON.stringify({ startUrl, region: 'eu-west-1', accessToken: token.accessToken, expiresAt }),
  );
}

test('knows whether a profile is signed in to IAM Identity Center', async () => {
  const account = { accountId: '123456789012', accountName: 'Main', emailAddress: 'main@example.com' };
  const center = await during(IdentityCenter.start(aws, { [startUrl]: [{ ...account, roles: ['Reader'] }] }));
  for (const [name, value] of Object.entries(center.env)) vi.stubEnv(name, value);
  doctor.configure(`[profile work]
sso_session = corp
sso_account_id = 123456789012
sso_role_name = Reader
[sso-session corp]
sso_start_url = ${startUrl}
sso_region = eu-west-1
`);
  // The profile is complete but no token has been cached, so the advice is to log in and not to
  // change the configuration.
  expect((await doctor.run(work)).checks[0]).toMatchObject({
    status: 'fail',
    summary: 'There is no sign-in to IAM Identity Center yet.',
    fix: 'Run `aws sso login --profile work` in a terminal.',
  });
  await logInToPortal(center, 'corp');
  const { overall, identity, expiries } = await doctor.run(work);
  // IAM Identity Center names the role it makes for a permission set with this beginning, so the
  // ARN shows that the keys came by way of the portal.
  expect([overall, identity?.arn, expiries.length]).toEqual([
    'healthy',
    expect.stringContaining('AWSReservedSSO_Reader'),
    1,
  ]);
  // The cached file still promises most of an hour. Only asking the portal can show that the
  // session is over.
  center.endSessions();
  expect((await doctor.run(work)).checks[0]).toMatchObject({
    status: 'fail',
    summary: 'The session has ended.',
  });
});

test('runs the command of a profile, and names it when it gives nothing', async () => {
  // The form that credential_process must print, including the version number 1.
  const identity = { Version: 1, AccessKeyId: keys.accessKeyId, SecretAccessKey: keys.secretAccessKey };
  const file = join(home, 'keys.json');
  writeFileSync(file, JSON.stringify(identity));
  doctor.configure(`[profile work]\ncredential_process = cat "${file}"\n`);
  expect(await doctor.run(work)).toMatchObject({ overall: 'healthy' });
  // `cat` cannot read the file and so prints no credentials. The made-up token is there to see
  // whether arguments get into the report.
  doctor.configure('[profile work]\ncredential_process = cat /nowhere --token hunter2\n');
  const { checks, report } = await doctor.run(work);
  expect(checks[0]).toMatchObject({
    label: 'Credentials',
    summary: 'The command “cat” of credential_process gives no credentials.',
  });
  // Arguments of such a command may be secrets, so only the name of the program is told.
  expect(report).not.toContain('hunter2');
});

test('takes a login of the AWS CLI for what it is after its first hour: renewed', async () => {
  doctor.session.activeAuthMode = 'cli';
  // The stored end lies one millisecond in the past. In this mode that alone must not count as an
  // ended session.
  doctor.clients.setCredentials(null, 'cli', 'work', Date.now() - 1);
  expect(await doctor.run()).toMatchObject({ overall: 'healthy' });
});

test('examines the server where signing in has failed, whoever is signed in elsewhere', async () => {
  const server = await during(startBenchServer());
  const errorMessage = 'The server answered with the error SignatureDoesNotMatch.';
  // `as const` keeps `target` a literal, which the type of a request asks for.
  const tried = { target: 'server', endpoint: server.endpoint, errorMessage } as const;
  const { host } = new URL(server.endpoint);
  // The way to the server is fine, yet the result is failing, because the explained error counts
  // as a finding of its own.
  expect(await doctor.run(tried)).toMatchObject({
    overall: 'failing',
    targetLabel: `Your last attempt to sign in failed. The way to ${host} shows no fault.`,
    checks: expect.arrayContaining([
      expect.objectContaining({
        id: 'last-error',
        summary: 'The secret access key does not belong to the access key ID.',
      }),
      expect.objectContaining({ id: `reach-${host}`, status: 'pass' }),
    ]),
  });
  // The doctor is signed in at AWS all the while, but a question about another server must not
  // cause any request there.
  expect(aws.requests()).toEqual([]);
  await expect(doctor.run({ target: 'server', endpoint: 'file:///etc' })).rejects.toThrow('HTTP or HTTPS');
});

test('tells AWS nothing of a compatible server, and asks that only when it may', async () => {
  const server = await during(startBenchServer());
  doctor.signIn(server.credentials, server.endpoint);
  const { overall, checks } = await doctor.run();
  expect(overall).toBe('healthy');
  expect(checks.find(({ id }) => id === 'identity')).toEqual({
    id: 'identity',
    label: 'Identity',
    status: 'skipped',
    summary: 'Not examined. Only AWS tells whose keys are, and those for this server are never sent there.',
    detail: 'A signed request can still verify that the server accepts them.',
  });
  // The pattern matches any key ID, so this finds signed requests only. Reaching the server
  // without a signature remains allowed.
  expect(server.requests({ accessKeyId: /./ })).toEqual([]);
  // The same diagnosis with permission sends exactly one signed request, and the identity check
  // passes instead of being skipped.
  const signed = await doctor.run({ target: 'active', includeCompatibleRequest: true });
  expect(signed.checks.find(({ id }) => id === 'identity')).toMatchObject({ status: 'pass' });
  expect(server.requests({ accessKeyId: /./ })).toMatchObject([{ operation: 'ListBuckets' }]);
  expect(aws.requests()).toEqual([]);
});

// SERVER and PROXY are filled in by the test, since ports are known only once the servers run. A
// row without a start function leaves its port with nothing behind it.
test.each([
  [
    'an expired certificate',
    () =>
      startTlsServer(
        makeCertificate({ name: 'server', hosts, issuer: company, validFrom: -9, validUntil: -2 }),
      ),
    'By the clock of this computer, the certificate of SERVER has expired.',
  ],
  [
    'a certificate for other names',
    () => startTlsServer(makeCertificate({ name: 'server', hosts: ['other.test'], issuer: company })),
    'The certificate that SERVER shows was made for other names.',
  ],
  [
    'a port without HTTPS',
    async () => {
      // This server speaks plain HTTP. Its address and its `stop` are brought into the shape that
      // `during` and the test expect.
      const { endpoint, stop } = await startBenchServer();
      return { port: Number(new URL(endpoint).port), [Symbol.asyncDispose]: stop };
    },
    'SERVER does not speak HTTPS at this port.',
  ],
  ['nothing at the port', undefined, 'PROXY does not let Corvane through to SERVER.'],
])('recognises %s', async (_, start, summary) => {
  const { proxy, caBundlePath } = await connectThroughProxy();
  const port = start ? (await during<AsyncDisposable & { port: number }>(start())).port : 9;
  const endpoint = `https://storage:${port}`;
  // The CA is stored per endpoint, and this one has a new port. Without it, an unknown authority
  // could be reported in place of the fault that the row is about.
  doctor.settings.setEndpointTlsSettings({ endpoint, caBundlePath });
  doctor.signIn(keys, endpoint);
  expect((await doctor.run()).checks[0]).toMatchObject({
    status: 'fail',
    summary: summary.replace('SERVER', `storage:${port}`).replace('PROXY', `The proxy ${proxy.url}`),
  });
});

test('recognises a proxy that asks for a password', async () => {
  const guarded = await during(startConnectProxy({ credentials: 'me:secret' }));
  await connectThroughProxy();
  // Comes after `connectThroughProxy`, which sets an open proxy of its own and would otherwise
  // replace this one.
  doctor.settings.setProxySettings({ mode: 'manual', url: guarded.url });
  const summary = `The proxy ${guarded.url} asks for a user name and a password.`;
  expect((await doctor.run()).checks[0]).toMatchObject({ status: 'fail', summary });
});

test('a server that never answers fails its own check only, and so does one behind a silent proxy', async () => {
  // Both are disposed of when the test function ends, in reverse order, so the proxy outlives the
  // doctor that uses it.
  await using proxy = await startConnectProxy({ silent: true });
  using other = new TestAuthDoctor(temporaryFolder(), keys, 'https://storage');
  other.settings.setProxySettings({ mode: 'manual', url: proxy.url });
  // Not awaited yet, so that the two long waits for an answer run side by side. It needs a doctor
  // of its own, as one doctor runs a single diagnosis at a time.
  const behindProxy = other.run();
  // It accepts connections and never writes a byte, which differs from a port that refuses them.
  const silent = createServer().listen(0, '127.0.0.1');
  await once(silent, 'listening');
  onTestFinished(() => void silent.close());
  const host = `127.0.0.1:${(silent.address() as AddressInfo).port}`;
  // Only STS is sent to the silent server, while the other services keep their address. So the
  // silence costs the identity check and a warning, and the remaining checks still pass.
  vi.stubEnv('AWS_ENDPOINT_URL_STS', `http://${host}`);
  const { overall, checks } = await doctor.run();
  // Taken back before the first expectation, as one that fails would leave it set for the tests
  // after this.
  vi.stubEnv('AWS_ENDPOINT_URL_STS', undefined);
  expect(overall).toBe('warning');
  expect(checks.map(({ label, status }) => [label, status])).toEqual([
    [`Connection to ${host}`, 'warn'],
    ['Credentials', 'pass'],
    ['Identity', 'skipped'],
    ['Clock', 'pass'],
    ['TLS & proxy settings', 'pass'],
    ['System proxy', 'pass'],
    [`Connection to ${new URL(aws.endpoint).host}`, 'pass'],
  ]);
  const summary = `The proxy ${proxy.url} brings no answer from storage.`;
  expect((await behindProxy).checks[0]).toMatchObject({ status: 'fail', summary });
});

test('explains a failed sign-in to whoever is not signed in', async () => {
  doctor.signOut();
  const errorMessage = 'The request signature we calculated does not match the signature you provided.';
  const { checks, overall } = await doctor.run({ target: 'active', errorMessage });
  // With an error to explain, being signed out is not a failure as well: the explanation is the
  // only red finding.
  expect(checks.filter(({ status }) => status === 'fail')).toEqual([
    {
      id: 'last-error',
      label: 'The error you saw',
      status: 'fail',
      summary: 'The secret access key does not belong to the access key ID.',
      fix: 'Enter the secret that was issued with this ID. If it is lost, create a new access key.',
    },
  ]);
  expect(overall).toBe('failing');
  // Without an error there is nothing else to explain, so the missing sign-in itself becomes the
  // finding.
  const [nobody] = (await doctor.run()).checks;
  expect(nobody).toMatchObject({ status: 'fail', summary: 'Nobody is signed in.' });
  // Who connects to a compatible server may have no way to AWS.
  vi.stubEnv('AWS_ENDPOINT_URL', 'http://127.0.0.1:9');
  // An AWS that cannot be reached turns checks to skipped and adds no failure, so the explained
  // error stays the only one.
  const offline = await doctor.run({ target: 'active', errorMessage });
  vi.stubEnv('AWS_ENDPOINT_URL', aws.endpoint);
  expect(offline.checks.filter(({ status }) => status !== 'info' && status !== 'pass')).toMatchObject([
    { id: 'last-error', status: 'fail' },
    { id: 'identity', status: 'skipped' },
    { id: 'clock', status: 'skipped' },
  ]);
});

test('does not blame a session or a profile for the error of another sign-in', async () => {
  doctor.configure(keysIn('work'));
  const errorMessage = "The region 'auto' is wrong; expecting 'garage'";
  // A diagnosis of a profile stays healthy whatever error comes along. One of the active session
  // reports the error, but its label clears the session.
  expect(await doctor.run({ ...work, errorMessage })).toMatchObject({ overall: 'healthy' });
  expect(await doctor.run({ target: 'active', errorMessage })).toMatchObject({
    overall: 'failing',
    targetLabel: 'Your last attempt to sign in failed. Active session “work” at AWS shows no fault.',
  });
});

test('finds the proxy that other programs use where there is no other way', async () => {
  doctor.systemProxy = { url: 'http://proxy.test:8080' };
  // While the direct way works, a system proxy that the program does not use is no trouble.
  expect(await doctor.run()).toMatchObject({ overall: 'healthy' });
  doctor.signIn(keys, 'https://storage.invalid');
  // The same host without a system proxy gives a finding about its name. Here the unused proxy
  // comes first, as it may be the missing way.
  expect((await doctor.run()).checks[0]).toMatchObject({
    id: 'system-proxy',
    status: 'fail',
    fix: 'Enter this proxy under “TLS & proxy settings”.',
  });
});

test('the report holds no secret, no whole key id and no MFA code, also when the error held them', async () => {
  // This ID does not begin as those of AWS do, so hiding must not depend on their form.
  const own = { accessKeyId: 'GK31c2f218a2e44f485b94239e', secretAccessKey: 'hunter2' };
  const secrets = [...Object.values(keys), ...Object.values(own), '654321', home];
  doctor.signIn(own, aws.endpoint);
  const message = `No such key: ${own.accessKeyId}, hunter2`;
  // The server repeats the key and the secret in its answer, so the report must be cleared of them
  // on this way too, not just in what the user pasted.
  aws.fault('ListBuckets', { status: 403, code: 'AccessDenied', message });
  const errorMessage = `InvalidClientTokenId for ${own.accessKeyId} with 654321: secret_access_key=${keys.secretAccessKey} of ${keys.accessKeyId} in ${home}/.aws, password: hunter2`;
  const result = await doctor.run({ target: 'active', errorMessage, includeCompatibleRequest: true });
  // An ID keeps its first and last four characters, enough to tell keys apart: GK31, then 239e.
  // The six digits become a placeholder.
  expect(result.report).toContain('InvalidClientTokenId for GK31…239e with [code]');
  // Searches the whole result and not the report alone, since summaries and details are shown as
  // well.
  expect(secrets.filter((secret) => JSON.stringify(result).includes(secret))).toEqual([]);
});

test('lists the profiles, and says when it cannot', async () => {
  // The last line belongs to `admin`, the section before it, so only that profile uses MFA. It is
  // listed first although it is written second.
  doctor.configure(`${keysIn('work')}${roleIn('admin', 'work')}mfa_serial = M\n`);
  expect(await doctor.api.authDoctorListProfiles()).toEqual({
    success: true,
    profiles: [
      { name: 'admin', kind: 'assume-role', label: 'Assume-role chain', usesMfa: true },
      { name: 'work', kind: 'static-keys', label: 'Long-term access keys', usesMfa: false },
    ],
  });
  // A folder cannot be read as a file, so this is a real failure to read and not an empty list.
  vi.stubEnv('AWS_CONFIG_FILE', home);
  expect(await doctor.api.authDoctorListProfiles()).toMatchObject({ success: false, profiles: [] });
});

test.each([
  [{ target: 'profile', profileName: 'a/b' }, /^Profile name contains invalid characters/],
  [{ target: 'profile' }, 'Profile name is required.'],
  [{ target: 'active', mfaCode: '12345a' }, 'MFA code must be six digits.'],
  [{ target: 'active', errorMessage: 5 }, 'Invalid error message.'],
  [undefined, 'Choose what to diagnose.'],
])('refuses %j', async (request, error) => {
  // The cast lets malformed requests through to the checks at run time. The API answers with an
  // error text, where `doctor.run` would reject.
  const reply = await doctor.api.authDoctorRun(request as DiagnosisRequest);
  expect(reply).toMatchObject({ success: false, error: expect.stringMatching(error) });
});

test('runs one diagnosis at a time', async () => {
  // Both are started before either can end. The second is refused at once and does not wait its
  // turn.
  const both = [
    doctor.api.authDoctorRun({ target: 'active' }),
    doctor.api.authDoctorRun({ target: 'active' }),
  ];
  const refusal = { success: false, error: 'Auth Doctor is already running.' };
  expect(await Promise.all(both)).toEqual([expect.objectContaining({ success: true }), refusal]);
  // The refusal must not outlast the run that caused it.
  expect(await doctor.run()).toMatchObject({ overall: 'healthy' });
});
