import { expect, it } from 'vitest';
import { parseAwsIni } from './ini.ts';
import { inspectAwsProfile } from './inspectProfile.ts';

const keys = 'aws_access_key_id = AKIAIOSFODNN7EXAMPLE\naws_secret_access_key = secret\n';
const role = 'role_arn = R\n';

/** Inspects the profile "a" of a config file. */
const inspect = (config: string) =>
  inspectAwsProfile({ config: parseAwsIni(config), credentials: new Map() }, 'a');

it.each([
  ['keys', keys, ['static-keys']],
  ['temporary keys', `${keys}aws_session_token = T\n`, ['static-session-token']],
  ['keys before a command', `${keys}credential_process = x\n`, ['static-keys']],
  [
    'a role before its own keys',
    `${keys}${role}source_profile = b\n[profile b]\n${keys}`,
    ['assume-role', 'static-keys'],
  ],
  [
    'keys before the role of a source',
    `${role}source_profile = b\n[profile b]\n${keys}${role}source_profile = c\n`,
    ['assume-role', 'static-keys'],
  ],
  ['a role with its own keys', `${keys}${role}source_profile = a\n`, ['assume-role', 'static-keys']],
  ['a role of the machine', `${role}credential_source = Ec2InstanceMetadata\n`, ['assume-role']],
  ['a token file', `${role}web_identity_token_file = t\n`, ['web-identity']],
  [
    'a session',
    'sso_session = s\nsso_account_id = 1\nsso_role_name = r\n[sso-session "s"]\nsso_region = x\nsso_start_url = u\n',
    ['sso'],
  ],
  [
    'an older portal',
    'sso_start_url = u\nsso_region = x\nsso_account_id = 1\nsso_role_name = r\n',
    ['sso-legacy'],
  ],
  ['a console sign-in', 'login_session = l\n', ['aws-login']],
])('finds no fault with %s', (_, config, kinds) => {
  const { steps, issues, kind } = inspect(`[profile a]\n${config}`);
  expect([steps.map((step) => step.kind), issues, kind]).toEqual([kinds, [], kinds[0]]);
});

const chain = (length: number) =>
  Array.from({ length }, (_, index) => {
    const name = (step: number) => (step === 0 ? 'a' : `a${step}`);
    return `[profile ${name(index)}]\n${role}source_profile = ${name(index + 1)}\n`;
  }).join('');

it.each([
  ['', ['Profile “a” is not defined in the AWS config or credentials file.']],
  [
    '[profile a]\naws_access_key_id = A\n',
    ['Profile “a” has aws_access_key_id but no aws_secret_access_key.'],
  ],
  [`[profile a]\n${role}`, ['Profile “a” has role_arn but no source_profile or credential_source.']],
  [
    `[profile a]\n${role}source_profile = a\n`,
    ['Profile “a” uses itself as source_profile without static keys.'],
  ],
  [`[profile a]\n${role}source_profile = b\n`, ['source_profile “b” referenced by “a” does not exist.']],
  [
    `[profile a]\n${role}source_profile = b\n[profile b]\n${role}source_profile = a\n`,
    ['source_profile loop detected at “a”. The SDK refuses cyclic chains.'],
  ],
  [chain(11), ['Role chain is deeper than 10 hops.']],
  [chain(10), ['source_profile “a10” referenced by “a9” does not exist.']],
  [
    `[profile a]\n${role}source_profile = b\ncredential_source = c\nduration_seconds = 600\n`,
    [
      'Profile “a” sets both source_profile and credential_source; set only one.',
      'duration_seconds=600 on “a” is outside 900–43200 and will be rejected by STS.',
      'credential_source “c” on “a” must be Environment, Ec2InstanceMetadata, or EcsContainer.',
    ],
  ],
  [
    `[profile a]\n${role}source_profile = b\nduration_seconds = 7200\n[profile b]\n${role}source_profile = c\nduration_seconds = 7200\n[profile c]\n${keys}`,
    ['Role chaining limits sessions to 1 hour; duration_seconds on “b” is capped by AWS.'],
  ],
  [
    '[profile a]\nsso_session = s\n',
    [
      'sso_session “s” referenced by “a” has no [sso-session s] section.',
      'Profile “a” needs sso_account_id and sso_role_name.',
    ],
  ],
  [
    '[profile a]\nsso_session = s\nsso_account_id = 1\nsso_role_name = r\n[sso-session s]\n',
    ['[sso-session s] is missing sso_start_url.', '[sso-session s] is missing sso_region.'],
  ],
  [
    '[profile a]\nsso_start_url = u\n',
    [
      'Profile “a” sets sso_start_url but no sso_region.',
      'Profile “a” needs sso_account_id and sso_role_name.',
    ],
  ],
])('finds the faults of %j', (config, issues) => {
  expect(inspect(config).issues).toEqual(issues);
});

it('tells of a chain what the user may see of it', () => {
  const config = `[profile a]\nregion = x\nca_bundle = /ca.pem\n${role}source_profile = b\nmfa_serial = M\nduration_seconds = 900\n[profile b]\n${keys}`;
  expect(inspect(config)).toEqual({
    profile: 'a',
    found: true,
    kind: 'assume-role',
    region: 'x',
    caBundle: '/ca.pem',
    usesMfa: true,
    issues: [],
    steps: [
      {
        profile: 'a',
        kind: 'assume-role',
        detail: 'Assumes R with an MFA code using profile “b”.',
        roleArn: 'R',
        mfaSerial: 'M',
        sourceProfile: 'b',
        durationSeconds: 900,
      },
      {
        profile: 'b',
        kind: 'static-keys',
        detail: 'Long-term IAM user access keys stored in the file.',
        accessKeyIdHint: 'AKIA…MPLE',
      },
    ],
  });
  expect(
    inspect(`[profile a]\naws_access_key_id = AKIA123\naws_secret_access_key = s\n`).steps,
  ).toMatchObject([{ accessKeyIdHint: '[redacted]' }]);
});

it.each([
  ['"/opt/my tools/get-creds" --token hunter2', 'get-creds'],
  ["'C:\\\\Tools\\\\get creds.exe' --token hunter2", 'get creds.exe'],
  ['/opt/get-creds --token hunter2', 'get-creds'],
  ['TOKEN=hunter2 NAME="a b" /opt/get-creds', 'get-creds'],
])('shows only the program of the command %s', (command, name) => {
  const { steps } = inspect(`[profile a]\ncredential_process = ${command}\n`);
  expect(steps).toEqual([
    {
      profile: 'a',
      kind: 'credential-process',
      processExecutable: name,
      detail: `Runs the external command “${name}” and reads JSON credentials from its output.`,
    },
  ]);
});
