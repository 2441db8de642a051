/*
 * Checks that giving a distribution read access only appends to a bucket's policy, and that text
 * with repeated names is refused.
 */
import { expect, test } from 'vitest';
import { readerPolicy, withReader } from './readerPolicy.ts';

const arn = 'arn:aws:cloudfront::123456789012:distribution/E2';
const added = readerPolicy('photos', arn);
const [mine] = added.Statement;
const others = { Sid: 'Partner', Effect: 'Allow', Principal: '*', Action: 's3:GetObject', Resource: '*' };

// Sids stay unique: where the plain one is taken, the new statement's ends in 2.
test.each([
  ['no policy', null, [mine]],
  ['a lone statement', { Id: 'kept', Statement: others }, [others, mine]],
  [
    'that of an earlier distribution',
    { Statement: [mine, others] },
    [mine, others, { ...mine, Sid: `${mine!.Sid}2` }],
  ],
])('a distribution may read a bucket that has %s, and all else stays', (_, policy, Statement) => {
  const text = policy && JSON.stringify(policy);
  expect(JSON.parse(withReader(text, added))).toEqual({ Version: '2012-10-17', ...policy, Statement });
});

test('a policy that could not be written back as it is stays as it is', () => {
  // Plain JSON.parse would silently keep only the second of these.
  expect(() => withReader('{"Statement":[],"Statement":[]}', added)).toThrow('stands twice');
});
