/*
 * Deploys a function to the AWS that the tests start, once undisturbed to learn which requests it
 * takes, then again with a fault at one request after another. After a deploy that fails, the
 * account must read the same as before it, and the rollback must not be incomplete. The three
 * cases differ in the trigger and in whether a function is there beforehand. The variable for the
 * account carries over from one round to the next, so a round relies on the one before having left
 * the account as it was.
 */
import { CreateBucketCommand } from '@aws-sdk/client-s3';
import type { DeployParams, TriggerMode } from '@corvane/bridge/lambda/deployParams.ts';
import { expect, test } from 'vitest';
import type { Fault, Match } from '../../../../test/aws/index.ts';
import { matches } from '../../../../test/aws/request.ts';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { deployFunction, idleFunction, zipOf } from '../../../../test/support/deployFunction.ts';
import { readAccount } from '../../../../test/support/readAccount.ts';
import { TestLambda } from '../../../../test/support/testLambda.ts';

const aws = await startAwsForTests();
/**
 * Refused once, since the client does not repeat a request that was denied.
 */
const refused: Fault = { times: 1, status: 403, code: 'AccessDenied', message: 'You may not do that' };
/** As often as the client tries. */
const lost: Fault = { times: 3, cutReplyAfter: 0 };
const settings: Partial<DeployParams> = {
  codeZipBase64: zipOf('exports.handler = async () => 1;'),
  prefix: 'new/',
  publishVersion: true,
  aliasName: 'live',
  reservedConcurrency: 5,
  maxRetryAttempts: 1,
  enableXray: true,
};

/** Requests that leave all as it is, which those of a new function have in common with the others. */
const reads: Match = ({ service, method, operation = '' }) =>
  service === 'lambda' ? method === 'GET' : /^(Get|Head|List|Describe)/.test(operation);

test.each<[string, TriggerMode, TriggerMode | undefined]>([
  ['a new function with a rule', 'eventbridge', undefined],
  ['a function that gets queues', 'sqs', 's3'],
  ['a function that has queues', 'sqs', 'sqs'],
])(
  '%s is deployed whole, or the account is as before, whichever request fails',
  async (_, triggerMode, earlierMode) => {
    using session = new TestLambda(aws.credentials);
    const begin = async () => {
      await aws.erase();
      await aws.client().send(new CreateBucketCommand({ Bucket: 'photos' }));
      if (!earlierMode) return;
      const earlier = await deployFunction(session, { ...idleFunction, triggerMode: earlierMode });
      expect(earlier).toMatchObject({ success: true });
    };
    // The callback clears what was recorded and sets the fault, so that the requests read
    // afterwards begin with the deploy.
    const deploy = (fault?: Fault) =>
      deployFunction(session, { ...idleFunction, ...settings, triggerMode }, () => {
        aws.reset();
        if (fault) aws.fault({}, fault);
      });
    await begin();
    expect(await deploy()).toMatchObject({ success: true });
    const requests = aws.requests();
    // With an earlier function, faults start at the first request that changes something. With no
    // earlier function they start at request 0, so its reads fail too.
    const first = earlierMode ? requests.findIndex((request) => !matches(request, reads)) : 0;

    await begin();
    let account = await readAccount(aws.client(), 'photos');
    for (const fault of [refused, lost]) {
      for (let after = first; after < requests.length; after++) {
        const result = await deploy({ ...fault, after });
        // Takes the fault away, so that it cannot hit the reading of the account or the next
        // setup.
        aws.reset();
        // A deploy can outlive a fault. The account then holds the new function, so it is set up
        // afresh and read again as the measure for the next rounds.
        if (result.success) {
          await begin();
          account = await readAccount(aws.client(), 'photos');
          continue;
        }
        // Names the request that failed, so that a failing round can be told from the others.
        const { service, operation, path } = requests[after]!;
        const told = `${service} ${operation ?? path}: ${result.error}`;
        expect(result.rollbackStatus, told).not.toBe('incomplete');
        expect(await readAccount(aws.client(), 'photos'), told).toEqual(account);
      }
    }
  },
  300_000,
);
