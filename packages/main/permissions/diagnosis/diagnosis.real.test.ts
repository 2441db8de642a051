import { CreateRoleCommand, IAMClient } from '@aws-sdk/client-iam';
import {
  CreateBucketCommand,
  type Payer,
  PutBucketPolicyCommand,
  PutBucketRequestPaymentCommand,
} from '@aws-sdk/client-s3';
import type { EffectiveDecision } from '@corvane/bridge/permissions/diagnosis.ts';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Answer } from '../../../../test/aws/index.ts';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestPermissions } from '../testPermissions.ts';

/**
 * The ARN of a user contains its path, here "/staff/", so it can be simulated as it is. That of a
 * role's session cannot.
 */
const ada = 'arn:aws:iam::123456789012:user/staff/ada';
/** Where IAM Identity Center keeps its roles. */
const path = '/aws-reserved/sso.amazonaws.com/eu-west-1/';
/** Whom STS takes the session for. */
let caller: string;
/** What IAM's simulation comes to. */
let decision: EffectiveDecision;
/** What IAM was asked to simulate. */
let simulated: Record<string, string>[];
/** Ends the user's patience: a busy machine may take longer than that. */
let late: AbortController;

const xml = (text: string) => new Response(text, { headers: { 'content-type': 'text/xml' } });
/**
 * The replies are functions, so they use the caller and the decision of the moment of the request,
 * not those of the start.
 */
const answers: Answer[] = [
  {
    match: 'GetCallerIdentity',
    reply: () =>
      xml(
        `<GetCallerIdentityResponse><GetCallerIdentityResult><Arn>${caller}</Arn></GetCallerIdentityResult></GetCallerIdentityResponse>`,
      ),
  },
  {
    match: 'SimulatePrincipalPolicy',
    reply(_, body) {
      // Action and Version belong to the protocol of the request. Without them, what is left can
      // be compared as a whole.
      const { Action, Version, ...asked } = Object.fromEntries(new URLSearchParams(body));
      simulated.push(asked);
      return xml(
        `<SimulatePrincipalPolicyResponse><SimulatePrincipalPolicyResult><EvaluationResults><member><EvalDecision>${decision}</EvalDecision></member></EvaluationResults></SimulatePrincipalPolicyResult></SimulatePrincipalPolicyResponse>`,
      );
    },
  },
];

let session: TestPermissions;

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' }, answers });
beforeEach(() => {
  caller = ada;
  decision = 'implicitDeny';
  simulated = [];
  late = new AbortController();
  // `askSoon` gets this signal in place of a real timer, so a request runs out of time only when a
  // test aborts `late`. All its calls within a test share the signal.
  vi.spyOn(AbortSignal, 'timeout').mockReturnValue(late.signal);
  session = new TestPermissions(aws.credentials);
});
afterEach(() => {
  vi.restoreAllMocks();
  session[Symbol.dispose]();
});

/**
 * A diagnosis that fails throws its error, so a test sees the reason rather than a missing field.
 */
async function diagnose(input: Partial<Parameters<typeof session.api.diagnoseS3Access>[0]> = {}) {
  const reply = await session.api.diagnoseS3Access({ bucketName: 'photos', ...input });
  if (!reply.success) throw new Error(reply.error);
  return reply.diagnosis;
}

test('a denied folder is explained from the bucket, the identity and its policies', async () => {
  await aws.client().send(
    new PutBucketRequestPaymentCommand({
      Bucket: 'photos',
      RequestPaymentConfiguration: { Payer: 'Requester' },
    }),
  );
  // A refusal must show as "denied", whereas a setting that was never made shows as "unavailable",
  // though S3 answers both with an error.
  aws.fault('GetBucketOwnershipControls', { status: 403, code: 'AccessDenied', message: 'Access Denied' });
  // `toMatchObject` also compares the length of lists. The five probes thus show that a simulation
  // that succeeds adds no probe of its own.
  expect(await diagnose({ key: '2026/', operation: 'list objects' })).toMatchObject({
    denied: true,
    action: 's3:ListBucket',
    resource: 'arn:aws:s3:::photos',
    identityArn: ada,
    effectiveDecision: 'implicitDeny',
    findings: [{ layer: 'IAM policy' }, { layer: 'Requester Pays' }],
    probes: [
      {
        name: 'Public Access Block',
        status: 'unavailable',
        detail: 'NoSuchPublicAccessBlockConfiguration: The public access block configuration was not found',
      },
      { name: 'Object Ownership', status: 'denied', detail: 'AccessDenied: Access Denied' },
      { name: 'Default encryption', status: 'unavailable' },
      { name: 'Requester Pays', status: 'ok', value: true, detail: 'Requester Pays is enabled.' },
      { name: 'Bucket policy status', status: 'unavailable' },
    ],
  });
  // The folder "2026/" must reach IAM as prefix and delimiter, as a policy may allow listing under
  // that prefix only. Without them the simulation could deny what S3 allows.
  expect(simulated).toEqual([
    {
      PolicySourceArn: ada,
      'ActionNames.member.1': 's3:ListBucket',
      'ResourceArns.member.1': 'arn:aws:s3:::photos',
      'ContextEntries.member.1.ContextKeyName': 's3:prefix',
      'ContextEntries.member.1.ContextKeyType': 'string',
      'ContextEntries.member.1.ContextKeyValues.member.1': '2026/',
      'ContextEntries.member.2.ContextKeyName': 's3:delimiter',
      'ContextEntries.member.2.ContextKeyType': 'string',
      'ContextEntries.member.2.ContextKeyValues.member.1': '/',
    },
  ]);
});

const key = 'arn:aws:kms:eu-west-1:123456789012:key/1234';
// Each row sets the simulated decision, the error text and who pays, so that a single cause
// remains. Where IAM says "allowed", the cause must come from the payer or from the error text.
test.each<[cause: string, decision: EffectiveDecision, answer: string, payer: Payer, step: RegExp]>([
  ['an explicit deny', 'explicitDeny', 'Access Denied', 'BucketOwner', /which Deny for s3:ListBucket stands/],
  ['a missing right', 'implicitDeny', 'Access Denied', 'BucketOwner', /to allow s3:ListBucket on arn/],
  ['Requester Pays', 'allowed', 'Access Denied', 'Requester', /^Accept the charges/],
  [
    'a KMS key',
    'allowed',
    `User: ${ada} is not authorized to perform: kms:Decrypt on resource: ${key} because no resource-based policy allows the kms:Decrypt action`,
    'BucketOwner',
    /^Ask whoever manages that key to allow kms:Decrypt/,
  ],
])(
  '%s is told from other causes, with one step that helps',
  async (_, decided, errorMessage, Payer, step) => {
    decision = decided;
    const RequestPaymentConfiguration = { Payer };
    await aws
      .client()
      .send(new PutBucketRequestPaymentCommand({ Bucket: 'photos', RequestPaymentConfiguration }));
    const { findings } = await diagnose({ operation: 'list objects', errorMessage });
    // The list must hold exactly one finding: a second, less likely cause would fail the test.
    expect(findings).toEqual([expect.objectContaining({ remediation: expect.stringMatching(step) })]);
  },
);

// The session "assumed-role/Admin/ada" has to become the role's ARN with its path before "Admin".
// The rows without a source are identities that IAM cannot simulate.
test.each([
  ['a role with its path', 'sts::123456789012:assumed-role/Admin/ada', `iam::123456789012:role${path}Admin`],
  ['no root user', 'iam::123456789012:root', undefined],
  ['no federated user', 'sts::123456789012:federated-user/ada', undefined],
])('simulates %s', async (_, identity, source) => {
  // `GetRole` finds the path through this role; the session's ARN tells only the name "Admin".
  await new IAMClient({ ...aws }).send(
    new CreateRoleCommand({ RoleName: 'Admin', Path: path, AssumeRolePolicyDocument: '{}' }),
  );
  caller = `arn:aws:${identity}`;
  expect(await diagnose()).toMatchObject({
    identityArn: caller,
    effectiveDecision: source ? 'implicitDeny' : 'unavailable',
  });
  // An empty list shows that the simulation was never requested, not just that its result was
  // dropped.
  expect(simulated.map(({ PolicySourceArn }) => PolicySourceArn)).toEqual(
    source ? [`arn:aws:${source}`] : [],
  );
});

test('a role whose path is not told is not simulated, and the user hears why', async () => {
  caller = 'arn:aws:sts::123456789012:assumed-role/Admin/ada';
  const message = `User: ${caller} is not authorized to perform: iam:GetRole on resource: role Admin`;
  // The refusal strikes after STS has told the identity and before the simulation is sent. So the
  // ARN is kept in the diagnosis, while the decision stays unavailable.
  aws.fault('GetRole', { status: 403, code: 'AccessDenied', message });
  const { probes, ...diagnosis } = await diagnose();
  expect(diagnosis).toMatchObject({ identityArn: caller, effectiveDecision: 'unavailable' });
  // The probe about the identity comes after those of the bucket, hence the last place.
  expect(probes.at(-1)).toEqual({
    name: 'IAM policy simulation',
    status: 'denied',
    detail: `AccessDenied: ${message}`,
  });
  expect(simulated).toEqual([]);
});

test('a compatible server keeps its keys, which AWS never sees', async () => {
  // Giving an endpoint makes it a custom one for the client, even though the same test server
  // answers. That alone must keep STS and IAM from being asked.
  session.signIn(aws.credentials, aws.endpoint);
  const { accessKeyId } = aws.credentials;
  // The server repeats the access key in its error, as some do, and the text of a failed probe is
  // shown to the user.
  aws.fault('GetBucketEncryption', { status: 400, code: 'Invalid', message: `No such key: ${accessKeyId}` });
  const diagnosis = await diagnose();
  expect(diagnosis).toMatchObject({ identityArn: undefined, effectiveDecision: 'unavailable' });
  expect(diagnosis.probes.at(-1)).toMatchObject({
    name: 'IAM policy simulation',
    status: 'unavailable',
    detail: expect.stringContaining('not examined'),
  });
  // The whole diagnosis is searched as text, so the key may not turn up in any field of it.
  expect(JSON.stringify(diagnosis)).not.toContain(accessKeyId);
  // A single request to STS or IAM would add its service to this set.
  expect(new Set(aws.requests().map(({ service }) => service))).toEqual(new Set(['s3']));
});

test('the statement of the bucket’s policy that denies is named, also where the server says nothing', async () => {
  // With an endpoint there is no simulation, and no error text is passed below either. Only the
  // policy itself can explain the denial.
  session.signIn(aws.credentials, aws.endpoint);
  const Resource = 'arn:aws:s3:::photos';
  const Statement = { Sid: 'Closed', Effect: 'Deny', Principal: '*', Action: 's3:List*', Resource };
  const Policy = JSON.stringify({ Version: '2012-10-17', Statement });
  await aws.client().send(new PutBucketPolicyCommand({ Bucket: 'photos', Policy }));
  expect((await diagnose({ operation: 'list objects' })).findings).toMatchObject([
    { layer: 'Bucket policy', evidence: 'Its statement “Closed” denies s3:ListBucket to everybody.' },
  ]);
  // "s3:List*" does not cover an upload, so the same policy must not be blamed for it.
  expect((await diagnose({ operation: 'upload' })).findings).toMatchObject([{ layer: 'unknown' }]);

  // Back at AWS, the error text already blames a resource-based policy. Reading the policy must
  // still add which statement it is.
  session.signIn(aws.credentials);
  const errorMessage = `User: ${ada} is not authorized to perform: s3:ListBucket on resource: "${Resource}" with an explicit deny in a resource-based policy`;
  expect((await diagnose({ operation: 'list objects', errorMessage })).findings).toMatchObject([
    {
      layer: 'Bucket policy',
      evidence: expect.stringContaining('Its statement “Closed” denies s3:ListBucket to everybody.'),
    },
  ]);
});

test('names an object in the bucket’s own part of AWS', async () => {
  await aws.client({ region: 'cn-north-1' }).send(
    new CreateBucketCommand({
      Bucket: 'maps',
      CreateBucketConfiguration: { LocationConstraint: 'cn-north-1' },
    }),
  );
  const resources = [
    { key: '/a b.png', action: 's3:GetObject' },
    { operation: 'upload' },
    { key: '2026/', action: 's3:ListBucketVersions' },
  ].map(async (input) => (await diagnose({ bucketName: 'maps', ...input })).resource);
  expect(await Promise.all(resources)).toEqual([
    'arn:aws-cn:s3:::maps//a b.png',
    'arn:aws-cn:s3:::maps/*',
    'arn:aws-cn:s3:::maps',
  ]);
});

test('nobody is examined with the keys of who signed in meanwhile', async () => {
  const bob = { ...aws.credentials, accessKeyId: 'AKIABOB' };
  // Somebody else signs in while a probe of the bucket is under way, so the client that was held
  // for the first user must fail from then on.
  aws.fault('GetBucketEncryption', { meanwhile: () => session.signIn(bob) });
  expect((await diagnose()).probes.at(-1)).toMatchObject({
    name: 'IAM policy simulation',
    detail: expect.stringContaining('ConnectionChanged'),
  });
  // STS must not be asked at all, neither with the old keys nor with Bob's.
  expect(aws.requests('GetCallerIdentity')).toEqual([]);
});

test('where nothing but S3 gets through, all else is told in time', async () => {
  // Holds back the reply of STS until the test lets it go, like a network that swallows the
  // request.
  const end = Promise.withResolvers<void>();
  aws.fault('GetCallerIdentity', { delay: end.promise });
  const diagnosis = diagnose();
  // The signal is shared with the probes of the bucket. Aborting before STS is asked could end
  // those too, and their details would be lost.
  await expect.poll(() => aws.requests('GetCallerIdentity').length).toBe(1);
  late.abort();
  const { probes } = await diagnosis;
  // Lets the held request finish, so that it does not outlast the test.
  end.resolve();
  // No time really passes: the 10 seconds in the last text come from the limit in `askSoon`, not
  // from a clock.
  expect(probes.map(({ detail }) => detail)).toEqual([
    expect.stringContaining('NoSuchPublicAccessBlockConfiguration'),
    expect.stringContaining('OwnershipControlsNotFoundError'),
    expect.stringContaining('ConfigurationNotFoundError'),
    'Bucket owner pays requests.',
    expect.stringContaining('NoSuchBucketPolicy'),
    'TimeoutError: There was no answer within 10 seconds.',
  ]);
});

test('needs a bucket and somebody who is signed in', async () => {
  expect(await session.api.diagnoseS3Access({ bucketName: 'a' })).toEqual({
    success: false,
    error: 'bucketName must be between 3 and 63 characters',
    code: 'InvalidParameter',
  });
  // The name is valid this time, so only the missing credentials can be the reason.
  session.signOut();
  expect(await session.api.diagnoseS3Access({ bucketName: 'photos' })).toEqual({
    success: false,
    error: 'No credentials available',
    code: 'NoCredentials',
  });
});
