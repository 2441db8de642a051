/*
 * Checks that editing a statement through the form, and writing it back into its policy, changes
 * nothing but what the user touched. A statement goes through `policyStatementToForm`, some fields
 * are replaced, and `policyStatementFromForm` lays the difference over the original. The last
 * tests cover a statement without a principal and the texts that the builder must refuse.
 */
import { expect, test } from 'vitest';
import { canBuildPolicy, policyTextWithStatements, statementsFromPolicyText } from './policyStatements.ts';
import { realStatements } from './realStatements.ts';
import { faultsOf, policyStatementFromForm, policyStatementToForm } from './statementForm.ts';

const others = { Version: '2008-10-17', Id: 'Policy1', 'x-owner': { team: 'films' } };

test.each(Object.entries(realStatements))('a new Sid changes nothing else: %s', (_name, statement) => {
  // The spaces are trimmed before the Sid is written, so 'Renamed' is expected below.
  const form = { ...policyStatementToForm(statement), sid: ' Renamed ' };
  expect(Object.values(faultsOf(form, statement)).filter(Boolean)).toEqual([]);
  // Only the Sid differs from the first reading. The spread leaves an existing Sid in its place
  // among the keys and adds a missing one at the end, just as the expected policies do.
  const renamed = policyStatementFromForm(form, statement);
  // One pair has the statement in a list after the other members, the other has it bare and in
  // front; both shapes have to come back.
  const policies = [
    [
      { ...others, Statement: [statement] },
      { ...others, Statement: [{ ...statement, Sid: 'Renamed' }] },
    ],
    [
      { Statement: statement, ...others },
      { Statement: { ...statement, Sid: 'Renamed' }, ...others },
    ],
  ];
  // As texts: the order stays, too.
  for (const [before, after] of policies)
    expect(policyTextWithStatements(JSON.stringify(before), [renamed])).toBe(JSON.stringify(after, null, 2));
});

test.each([
  ['everyone', { principalType: 'wildcard' }, { Principal: '*' }],
  ['one account', { principalType: 'aws', principalValue: ' 1 \n\n' }, { Principal: { AWS: '1' } }],
  ['services', { principalType: 'service', principalValue: 'a\nb' }, { Principal: { Service: ['a', 'b'] } }],
  ['JSON', { principalType: 'json', principalValue: '{"Federated":"a"}' }, { Principal: { Federated: 'a' } }],
  [
    'actions',
    { actions: ['s3:PutObject', 's3:GetObject'], customAction: ' , s3:A,s3:B ' },
    { Action: ['s3:PutObject', 's3:GetObject', 's3:A', 's3:B'] },
  ],
  ['resources', { resources: 'a\r\n b' }, { Resource: ['a', 'b'] }],
  ['no Sid', { sid: ' ' }, { Sid: undefined }],
  ['effect', { effect: 'Deny' }, { Effect: 'Deny' }],
] as const)('only what was changed is written anew: %s', (_name, changed, expected) => {
  const statement = realStatements['CloudFront with origin access control'];
  const form = { ...policyStatementToForm(statement), ...changed };
  // `toEqual` takes an undefined member for an absent one, so this also covers the removed Sid,
  // which `JSON.stringify` would leave out.
  expect(policyStatementFromForm(form, statement)).toEqual({ ...statement, ...expected });
});

test('a statement for nobody does not become one for everyone', () => {
  const { Principal, ...statement } = realStatements['a canonical user'];
  // Without a `Principal` the type is empty rather than 'wildcard', and it is written back as
  // undefined, so no element is added.
  const form = policyStatementToForm(statement);
  expect(faultsOf(form, statement).principal).toBe('Choose whom the statement is for');
  expect(policyStatementFromForm(form, statement)).toEqual(statement);
});

test.each([
  ['', true],
  ['{}', true],
  ['{"Statement": {"Sid": "\\"a\\": b"}}', true],
  ['{"Statement": ', false],
  ['[]', false],
  ['"text"', false],
  ['{"Statement": ["text"]}', false],
  // One of the conditions would be lost.
  ['{"Statement": [{"Condition": {"Bool": {"a": 1}, "Bool": {"b": 2}}}]}', false],
])('opens only what it can write again: %s', (text, expected) => {
  expect(canBuildPolicy(text)).toBe(expected);
  // `JSON.parse` keeps only the second `Bool` of the last text: six names are written there, but
  // four are left in the value.
  if (expected) expect(() => policyTextWithStatements(text, [])).not.toThrow();
  else expect(statementsFromPolicyText(text)).toEqual([]);
});
