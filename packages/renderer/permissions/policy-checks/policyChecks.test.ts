/*
 * Tests the checks that run on a policy's raw text: which placeholders are left, what keeps it
 * from being saved, and which statements are open to everybody. They are separate functions that
 * each take the text itself, so a text can pass one and be caught by another.
 */
import { expect, test } from 'vitest';
import { policyFault } from './policyFault.ts';
import { findPolicyPlaceholders, placeholderSaveError } from './policyPlaceholders.ts';
import { publicStatementWarnings } from './publicStatementWarnings.ts';

// Each match is listed once, in the order of the text: `${ACCOUNT_ID}` stands twice in the first
// case but is found once, and the bare `ACCOUNT_ID` counts as another. In the last case
// `my_ACCOUNT_ID` is left alone, because an underscore is a word character and so no word begins
// after it.
test.each<[text: string, found: string[]]>([
  ['not JSON: ${ACCOUNT_ID} ACCOUNT_ID ${ACCOUNT_ID}', ['${ACCOUNT_ID}', 'ACCOUNT_ID']],
  ['"arn:aws-cn:s3:::YOUR_BUCKET_NAME/*" YOUR_ACCOUNT_ID', ['YOUR_BUCKET_NAME', 'YOUR_ACCOUNT_ID']],
  [
    'arn:aws-us-gov:iam::ACCOUNT_ID_TO_ALLOW:role/ROLE_NAME DISTRIBUTION_ID',
    ['ACCOUNT_ID_TO_ALLOW', 'ROLE_NAME', 'DISTRIBUTION_ID'],
  ],
  [
    'arn:aws:iam::undefined:root arn:aws-cn:iam::null:root',
    ['arn:aws:iam::undefined', 'arn:aws-cn:iam::null'],
  ],
  // A double click takes only the word between the braces.
  ['"${123456789012}" ${*} ${$}', ['${123456789012}']],
  ['203.0.113.0/24 vpce-xxxxxxxx', ['203.0.113.0/24', 'vpce-xxxxxxxx']],
  ['my_ACCOUNT_ID ${aws:username} 203.0.113.0/25 vpce-0a1b arn:aws:s3:::null', []],
])('finds the placeholders in %s', (text, found) => {
  expect(findPolicyPlaceholders(text)).toEqual(found);
});

test('tells which placeholders keep a policy from being saved', () => {
  expect(['{}', 'ROLE_NAME', 'ROLE_NAME ACCOUNT_ID'].map(placeholderSaveError)).toEqual([
    undefined,
    'Replace the template placeholder ROLE_NAME before saving.',
    'Replace the template placeholders ROLE_NAME, ACCOUNT_ID before saving.',
  ]);
});

/**
 * Denies all accounts but the listed ones, so an ID that no account can have would shut out its
 * owner too.
 */
const policyFor = (accounts: string[]) => {
  const Condition = { StringNotEquals: { 'aws:PrincipalAccount': accounts } };
  return JSON.stringify({ Version: '2012-10-17', Statement: [{ Effect: 'Deny', Condition }] });
};
// Faults are looked for in a fixed order, and only the first is told. Among accounts,
// `1111-2222-3333` is caught since it has only digits and hyphens but is not 12 digits; the
// variable and `*` hold other characters and are passed over.
test.each<[text: string, fault: string | undefined]>([
  [' \n', 'Policy cannot be empty.'],
  ['{"Version"', 'Invalid JSON: '],
  ['null', 'Invalid JSON: '],
  ['{"Statement": []}', "Policy must include a 'Version' field."],
  ['{"Version": "2012-10-17"}', "Policy must include a 'Statement' field."],
  ['{"Version": "2012-10-17", "Statement": "Allow"}', "Policy 'Statement' must be an array or object."],
  ['{"Version": "2012-10-17", "Statement": {}}', undefined],
  [policyFor(['111122223333', '1111-2222-3333']), '1111-2222-3333 is no account ID'],
  [policyFor(['111122223333', '${aws:ResourceAccount}', '*']), undefined],
])('%j can be saved or says why not', (text, fault) => {
  expect(policyFault(text)).toEqual(fault && expect.stringContaining(fault));
});

const read = 'lets anyone on the internet read or list objects (Principal "*").';
const write = 'lets anyone on the internet write, overwrite or delete data (Principal "*").';
// Writing is looked for before reading, so 'Drop', which allows both, gets only the stronger
// warning. `s3:?ut*Acl` does not begin like a writing action but matches `s3:PutObjectAcl`.
// `NotAction: 's3:Delete*'` still leaves `s3:PutObject` allowed.
test.each<[statement: object, warning: string | undefined]>([
  [{ Principal: '*', Action: 's3:Get*' }, `Statement 1 ${read}`],
  [{ Principal: { AWS: ['111122223333', '*'] }, Action: 'S3:GETOBJECT' }, `Statement 1 ${read}`],
  [{ Principal: { AWS: '*' }, Action: 's3:*', Condition: {} }, `Statement 1 ${write}`],
  [{ Sid: 'Drop', Principal: '*', Action: ['s3:GetObject', 's3:putobject'] }, `Statement "Drop" ${write}`],
  [{ Principal: '*', Action: 's3:?ut*Acl' }, `Statement 1 ${write}`],
  [{ Principal: '*', NotAction: 's3:Delete*' }, `Statement 1 ${write}`],
  [{ Principal: '*', NotAction: ['s3:*'] }, undefined],
  [
    {
      Principal: '*',
      Action: 's3:GetObject',
      Condition: { StringEquals: { 'aws:PrincipalOrgID': 'o-1' } },
    },
    'Statement 1 lets any principal that meets its Condition read or list objects (Principal "*").',
  ],
  [
    { NotPrincipal: { AWS: '111122223333' }, Action: 's3:GetObject' },
    'Statement 1 lets anyone on the internet read or list objects (NotPrincipal).',
  ],
  [{ Effect: 'Deny', Principal: '*', Action: 's3:*' }, undefined],
  [{ Effect: 'Deny', NotPrincipal: { AWS: '111122223333' }, Action: 's3:*' }, undefined],
  [{ Principal: { Service: '*' }, Action: 's3:*' }, undefined],
  [{ Principal: { AWS: '111122223333' }, Action: 's3:*' }, undefined],
])('warns of a public statement: %j', (statement, warning) => {
  // The statement is spread last, so that a case can replace 'Allow' with its own Effect.
  const Statement = { Effect: 'Allow', ...statement };
  expect(publicStatementWarnings(JSON.stringify({ Statement }))).toEqual(warning ? [warning] : []);
});

test('counts the statements of a policy, and reads nothing in other texts', () => {
  const open = { Effect: 'Allow', Principal: '*', Action: 's3:GetObject' };
  // The null and the Deny give no warning but are still counted, which makes the open statement
  // number 3.
  expect(
    publicStatementWarnings(JSON.stringify({ Statement: [null, { ...open, Effect: 'Deny' }, open] })),
  ).toEqual([`Statement 3 ${read}`]);
  // Neither a text that fails to parse nor a policy of the wrong shape may throw here.
  expect(['', 'null', '{"Statement": "*"}', '[]'].flatMap(publicStatementWarnings)).toEqual([]);
});
