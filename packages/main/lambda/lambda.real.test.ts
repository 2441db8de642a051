/*
 * Asks for a Region's functions through the app's API, with canned replies in place of Lambda's.
 * The first reply carries a NextMarker, so the listing has to ask twice and join both pages.
 * Absent fields must come back as empty strings.
 */
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../test/support/awsForTests.ts';
import { TestLambda } from '../../../test/support/testLambda.ts';

const pages = [
  {
    NextMarker: 'more',
    Functions: [
      { FunctionName: 'resize', FunctionArn: 'arn:1', Runtime: 'nodejs24.x', Description: 'Small' },
    ],
  },
  { Functions: [{ FunctionName: 'index', LastModified: '2026-01-02T03:04:05.678+0000' }] },
];
/**
 * Moves on with each reply, so pages are served once and in order; a third list request would find
 * no page left.
 */
let answered = 0;
const aws = await startAwsForTests({
  answers: [{ match: { service: 'lambda' }, reply: () => Response.json(pages[answered++]) }],
});

test('lists all functions of a Region, and asks AWS alone', async () => {
  using session = new TestLambda(aws.credentials);
  const { api } = session;
  expect(await api.tier4ListLambdaFunctions({ region: 'eu-west-1' })).toEqual({
    success: true,
    functions: [
      { name: 'resize', arn: 'arn:1', runtime: 'nodejs24.x', description: 'Small', lastModified: '' },
      {
        name: 'index',
        arn: '',
        runtime: '',
        description: '',
        lastModified: '2026-01-02T03:04:05.678+0000',
      },
    ],
  });
  expect(aws.requests({ service: 'lambda', region: 'eu-west-1' })).toHaveLength(2);

  // Signs in again, now with an endpoint. The request count below stays at 2, which proves that
  // the refusal comes before anything is sent to Lambda.
  session.signIn(aws.credentials, aws.endpoint);
  expect(await api.tier4ListLambdaFunctions({ region: 'eu-west-1' })).toEqual({
    success: false,
    error: 'Lambda is unavailable while an S3-compatible endpoint is active.',
  });
  expect(aws.requests({ service: 'lambda' })).toHaveLength(2);
});
