import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { inspect } from 'node:util';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { probeSharedProfile, type SharedProfileProbeOptions } from './probeSharedProfile.ts';
import { createSharedProfileCredentialProvider } from './sharedProfile.ts';

let folder: string;
let paths: { configFilepath: string; filepath: string };
const aws = await startAwsForTests();
beforeAll(async () => {
  folder = mkdtempSync(join(tmpdir(), 'aws-files-'));
  paths = { configFilepath: join(folder, 'config'), filepath: join(folder, 'credentials') };
  const { accessKeyId, secretAccessKey } = aws.credentials;
  const identity = { Version: 1, AccessKeyId: accessKeyId, SecretAccessKey: secretAccessKey };
  writeFileSync(join(folder, 'keys.json'), JSON.stringify(identity));
  writeFileSync(
    paths.filepath,
    `[keys]
aws_access_key_id = ${accessKeyId}
aws_secret_access_key = ${secretAccessKey}
[wrong]
aws_access_key_id = ${accessKeyId}
aws_secret_access_key = wrong
`,
  );
  writeFileSync(
    paths.configFilepath,
    `[profile keys]
region = eu-west-1
[profile role]
role_arn = arn:aws:iam::123456789012:role/reader
source_profile = keys
mfa_serial = arn:aws:iam::123456789012:mfa/me
[profile command]
credential_process = cat "${join(folder, 'keys.json')}"
[profile failing]
credential_process = "/bin/sh" -c "exit 3" --token hunter2
[profile hanging]
credential_process = while [ -e "${folder}" ]; do sleep 0.1; done
`,
  );
});
afterAll(async () => {
  // This ends the hanging command as well.
  rmSync(folder, { recursive: true, force: true });
});

const probe = (profile: string, options: SharedProfileProbeOptions = {}) =>
  probeSharedProfile(profile, { ...paths, ...options });
const stsRequests = () =>
  aws.requests({ service: 'sts' }).map(({ operation, region }) => [operation, region]);

it('tells whose keys a profile has', async () => {
  const serverDate = expect.stringMatching(/ GMT$/);
  const answer = { ok: true, stage: 'done', account: '123456789012', hasSessionToken: false, serverDate };
  expect(await probe('keys')).toMatchObject({ ...answer, kind: 'static-keys' });
  expect(await probe('command')).toMatchObject({ ...answer, kind: 'credential-process' });
  expect(stsRequests()).toEqual([
    ['GetCallerIdentity', 'eu-west-1'],
    ['GetCallerIdentity', 'us-east-1'],
  ]);
});

it('assumes a role with a code, in the Region of the caller', async () => {
  const mfaCodeProvider = vi.fn(async () => '123456');
  expect(await probe('role', { mfaCodeProvider, region: 'ap-south-1' })).toMatchObject({
    kind: 'assume-role',
    ok: true,
    hasSessionToken: true,
    credentialExpiresAt: expect.stringMatching(/^\d{4}-.*Z$/),
    arn: expect.stringContaining(':assumed-role/reader/'),
  });
  expect(mfaCodeProvider.mock.calls).toEqual([['arn:aws:iam::123456789012:mfa/me']]);
  expect(stsRequests()).toEqual([
    ['AssumeRole', 'ap-south-1'],
    ['GetCallerIdentity', 'ap-south-1'],
  ]);
});

it.each([
  ['wrong', 'sts', 'SignatureDoesNotMatch', expect.stringContaining('signature')],
  ['missing', 'resolve', 'CredentialsProviderError', expect.stringContaining('[missing]')],
  ['failing', 'resolve', 'CredentialsProviderError', 'Command failed: sh\n'],
  ['hanging', 'resolve', 'TimeoutError', 'Credential resolution timed out'],
])('tells how far the profile "%s" gets', async (profile, stage, errorName, errorMessage) => {
  const result = await probe(profile, { timeoutMs: profile === 'hanging' ? 2000 : undefined });
  expect(result).toMatchObject({ ok: false, stage, errorName, errorMessage });
  expect(result.serverDate !== undefined).toBe(stage === 'sts');
});

it('keeps the arguments of a command that fails out of the error', async () => {
  const error = await createSharedProfileCredentialProvider('failing', paths)().catch((error) => error);
  expect(inspect(error)).toMatch(/Command failed: sh\n/);
  expect(inspect(error)).not.toContain('hunter2');
});

it.each(['dev', 'my dev'])('signs with the keys that the profile "%s" has now', async (name) => {
  const filepath = join(folder, 'changing');
  const keysAfter = (secret: string) => {
    writeFileSync(filepath, `[${name}]\naws_access_key_id = A\naws_secret_access_key = ${secret}\n`);
    return createSharedProfileCredentialProvider(name, { ...paths, filepath })();
  };
  expect(await keysAfter('first')).toMatchObject({ secretAccessKey: 'first' });
  expect(await keysAfter('second')).toMatchObject({ secretAccessKey: 'second' });
});
