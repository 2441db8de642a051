/*
 * Pins down three decisions about a function's execution role: whether a text is a role ARN,
 * whether a trust policy lets Lambda assume the role, and whether a redeploy makes the role itself
 * or leaves it alone. The last one builds on ownership, which is read from the role's tags, and on
 * the role's name. Nothing here calls AWS, as ARNs, policies and tags are all passed in as plain
 * values.
 */
import { expect, test } from 'vitest';
import { parseExecutionRoleArn, trustPolicyAllowsLambda } from './executionRole.ts';
import { corvaneRoleOtherFunction, corvaneRoleOwnedByFunction, redeployRoleMode } from './roleOwnership.ts';

const account = 'arn:aws:iam::123456789012:role';

test('a role is read from its ARN', () => {
  const arn = `${account}/service-role/it's/"here"/thumbs`;
  // The blank and the line break around the ARN are dropped, also from the `arn` that comes back.
  // Quotes are legal in an IAM path, so they have to survive.
  expect(parseExecutionRoleArn(` ${arn}\n`)).toEqual({
    ok: true,
    role: {
      arn,
      partition: 'aws',
      accountId: '123456789012',
      path: `/service-role/it's/"here"/`,
      roleName: 'thumbs',
    },
  });
  expect(parseExecutionRoleArn(undefined)).toEqual({
    ok: false,
    error: 'Choose an existing execution role or paste its ARN.',
  });
});

// Each breaks one rule: a name of 65 characters where IAM allows 64, a blank in the name, an
// account of 11 digits, and a partition that is not accepted.
test.each([
  `${account}/${'x'.repeat(65)}`,
  `${account}/two words`,
  'arn:aws:iam::12345678901:role/thumbs',
  'arn:aws-iso:iam::123456789012:role/thumbs',
])('%s is no role', (arn) => {
  const error = `"${arn}" is not an IAM role ARN. Use arn:aws:iam::<12-digit account>:role/<role name>.`;
  expect(parseExecutionRoleArn(arn)).toEqual({ ok: false, error });
});

test('of a long text that is no role, the beginning is shown', () => {
  // Of the 200 characters, 120 are quoted and an ellipsis stands for the rest.
  expect(parseExecutionRoleArn('x'.repeat(200))).toMatchObject({
    error: expect.stringContaining(`"${'x'.repeat(120)}…" is not`),
  });
});

test('only a policy that names Lambda, and denies nobody, trusts it', () => {
  const lambda = { Service: ['ec2.amazonaws.com', 'lambda.amazonaws.com'] };
  // IAM compares actions without regard to case, so the lower-case spelling must count too.
  const allow = { Effect: 'Allow', Action: 'sts:assumerole', Principal: lambda };
  const trusts = (...statements: object[]) => trustPolicyAllowsLambda({ Statement: statements });
  expect(trusts(allow)).toBe(true);
  // IAM hands out policies URL-encoded, and a single statement may stand there without a list.
  expect(trustPolicyAllowsLambda(encodeURIComponent(JSON.stringify({ Statement: allow })))).toBe(true);
  expect(trusts({ ...allow, Principal: '*' })).toBe(false);
  expect(trusts({ ...allow, Action: 'sts:TagSession' })).toBe(false);
  // A denial outweighs the allowance beside it, whether it names the action or covers it by a
  // wildcard.
  expect(trusts(allow, { Effect: 'Deny', Action: ['sts:AssumeRole'], Principal: '*' })).toBe(false);
  expect(trusts(allow, { Effect: 'Deny', Action: 'sts:*', Principal: { AWS: ['*'] } })).toBe(false);
  // These fail at different steps, such as decoding "%" or parsing "{", yet the answer is false
  // and not an exception.
  for (const unreadable of ['%', 'null', '{', undefined]) {
    expect(trustPolicyAllowsLambda(unreadable)).toBe(false);
  }
});

test('a role belongs to the function that it was made for', () => {
  const tags = (tags: Record<string, string>) => Object.entries(tags).map(([Key, Value]) => ({ Key, Value }));
  const place = { functionName: 'thumbs', bucketName: 'photos' };
  const another = tags({ CreatedBy: 'Corvane', CorvaneFunction: 'scans', S3Bucket: 'photos' });
  // Without a CorvaneFunction tag, the bucket decides, unless `allowLegacy` is false.
  const earlier = tags({ CreatedBy: 'Mirelo', S3Bucket: 'photos' });
  expect(corvaneRoleOwnedByFunction({ ...place, roleTags: another })).toBe(false);
  expect(corvaneRoleOtherFunction(another, 'thumbs')).toBe('scans');
  expect(corvaneRoleOwnedByFunction({ ...place, roleTags: earlier })).toBe(true);
  expect(corvaneRoleOwnedByFunction({ ...place, roleTags: earlier, allowLegacy: false })).toBe(false);
  expect(corvaneRoleOwnedByFunction({ ...place, roleTags: tags({ CorvaneFunction: 'thumbs' }) })).toBe(false);

  const mode = (more: object) => redeployRoleMode({ ...place, roleArn: `${account}/some`, ...more });
  const existing = { CorvaneExecutionRole: 'existing' };
  expect(mode({ roleArn: undefined })).toBe('create');
  expect(mode({ roleArn: `${account}/thumbs-role` })).toBe('create');
  const functionName = 'x'.repeat(63);
  // With "-role" the name would have 68 characters; cut to 64, only the hyphen is left of the
  // ending.
  expect(mode({ functionName, roleArn: `${account}/${functionName}-` })).toBe('create');
  // The function's own tag outweighs a role name that fits.
  expect(mode({ roleArn: `${account}/thumbs-role`, tags: existing })).toBe('existing');
  expect(mode({ roleTags: earlier, tagsKnown: true })).toBe('create');
  // The same tags count for nothing until `tagsKnown` says that they were really read.
  expect(mode({ roleTags: earlier })).toBe('existing');
  expect(mode({ roleTags: another, tagsKnown: true })).toBe('existing');
});
