/*
 * Checks the summaries that `parsePolicyStructure` makes of a policy's statements, and the error
 * that it gives when there are none to tell of.
 */
import { expect, test } from 'vitest';
import { parsePolicyStructure } from './parsePolicyStructure.ts';

test('tells what each statement of a policy is about', () => {
  // The samples cover principals of two kinds, an account written as a number, elements named by
  // their opposite, and a statement that is no object at all.
  const Statement = [
    {
      Sid: 'Share',
      Effect: 'Allow',
      Principal: { AWS: ['a', 'b'], Service: 'c' },
      Action: 's3:GetObject',
      Resource: ['d', 'e'],
      Condition: {},
    },
    { Effect: 'Deny', NotPrincipal: { AWS: 111122223333 }, NotAction: ['s3:Get*'], NotResource: 'f' },
    7,
  ];
  // Values are flattened across kinds, so `a`, `b` and `c` stand together, and the number becomes
  // a text. An empty Condition still counts as one, and the 7 keeps its place as an empty summary.
  const summaries = [
    {
      sid: 'Share',
      effect: 'Allow',
      hasCondition: true,
      elements: [
        { name: 'Principal', values: ['a', 'b', 'c'] },
        { name: 'Action', values: ['s3:GetObject'] },
        { name: 'Resource', values: ['d', 'e'] },
      ],
    },
    {
      effect: 'Deny',
      hasCondition: false,
      elements: [
        { name: 'NotPrincipal', values: ['111122223333'] },
        { name: 'NotAction', values: ['s3:Get*'] },
        { name: 'NotResource', values: ['f'] },
      ],
    },
    { effect: 'No Effect', hasCondition: false, elements: [] },
  ];
  const read = (policy: object) => parsePolicyStructure(JSON.stringify({ Version: '2012-10-17', ...policy }));
  expect(read({ Id: 'x', Statement })).toEqual({ version: '2012-10-17', id: 'x', statements: summaries });
  // A statement outside a list is read like a list of one.
  expect(read({ Statement: Statement[0] }).statements).toEqual([summaries[0]]);
});

test.each<[text: string, structure: object]>([
  ['{"Version', { error: expect.stringContaining('JSON') }],
  ['[]', { error: 'Policy must be a JSON object.' }],
  [
    '{"Id": "x", "Statement": {}}',
    { id: 'x', error: 'Policy must include a \'Version\' field (e.g. "2012-10-17").' },
  ],
  [
    '{"Version": "2012-10-17", "Statement": []}',
    { version: '2012-10-17', error: 'Policy must include at least one Statement.' },
  ],
])('says why %s has no statements to tell of', (text, structure) => {
  // What was read before the fault stays: the third text lacks a Version but still gives its `id`.
  expect(parsePolicyStructure(text)).toEqual({ ...structure, statements: [] });
});
