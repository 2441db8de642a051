/*
 * Generates handler code for each S3 event category, deploys it as a Lambda function, causes such
 * an event and reads the function's log until the expected line and the end of the run are there.
 * The cases are built from the categories, two runtimes and the Powertools switch, and the kinds
 * table supplies the cause and the log line for each category. A second test deploys handwritten
 * Python and lets it try changes that must be refused. The tests share one AWS, one bucket and one
 * object key, and the first test uses the same function name for each case.
 */
import { CloudWatchLogsClient, FilterLogEventsCommand } from '@aws-sdk/client-cloudwatch-logs';
import { InvokeCommand, LambdaClient } from '@aws-sdk/client-lambda';
import {
  DeleteObjectCommand,
  PutObjectCommand,
  PutObjectTaggingCommand,
  RestoreObjectCommand,
} from '@aws-sdk/client-s3';
import { LAMBDA_RUNTIMES } from '@corvane/bridge/lambda/runtimes.ts';
import { S3_EVENT_CATEGORIES, type S3EventCategoryId } from '@corvane/bridge/lambda/s3Events.ts';
import { expect, test, vi } from 'vitest';
import { buildSimulatedPayload } from '../../packages/renderer/lambda/events/simulatedPayload.ts';
import { generateLambdaCode } from '../../packages/renderer/lambda/generateLambdaCode.ts';
import { startAwsForTests } from '../support/awsForTests.ts';
import { deployFunction } from '../support/deployFunction.ts';
import { TestLambda } from '../support/testLambda.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const s3 = aws.client();
/**
 * The Lambda and log clients get the same region, credentials and endpoint as the S3 client, so
 * they all speak to the one AWS started above.
 */
const place = { region: aws.region, credentials: aws.credentials, endpoint: aws.endpoint };
/**
 * S3 puts keys into its events URL-encoded. The space, the # and the Japanese letters all change
 * in that encoding, so a handler that logs the key undecoded fails the check for Key.
 */
const Key = 'uploads/日本 photo #1.jpg';
const object = { Bucket: 'photos', Key };

/** What makes AWS send such an event, and what a handler then has in its log. */
const kinds: Record<S3EventCategoryId, [cause: () => Promise<unknown>, line: string]> = {
  ObjectCreated: [put, 'Processing complete'],
  ObjectRemoved: [() => s3.send(new DeleteObjectCommand(object)), 'Object deleted'],
  ObjectRestore: [
    () => s3.send(new RestoreObjectCommand({ ...object, RestoreRequest: { Days: 1 } })),
    'Glacier restore event',
  ],
  Tagging: [
    () =>
      s3.send(new PutObjectTaggingCommand({ ...object, Tagging: { TagSet: [{ Key: 'a', Value: 'b' }] } })),
    'New tags',
  ],
  Replication: [() => send('s3:Replication:*'), 'Replication FAILED'],
  Lifecycle: [() => send('s3:LifecycleExpiration:*'), 'deleted by lifecycle'],
  IntelligentTiering: [() => send('s3:IntelligentTiering'), 'Object moved to Archive Access tier'],
};

async function put() {
  // GLACIER matters to the ObjectRestore case: S3 restores only archived objects, and would refuse
  // the request for one in the standard class.
  await s3.send(new PutObjectCommand({ ...object, Body: 'x', StorageClass: 'GLACIER' }));
}

/** Does what S3 would, as no local AWS sends these events. */
async function send(eventType: string) {
  const event = buildSimulatedPayload({ bucketName: 'photos', region: aws.region, eventType, key: Key });
  // An invocation of type Event is only queued, as with S3 itself. The call returns before the
  // handler has run and says nothing of its result, so the test has to look into the log.
  await new LambdaClient(place).send(
    new InvokeCommand({
      FunctionName: 'photo_handler',
      Payload: JSON.stringify(event),
      InvocationType: 'Event',
    }),
  );
}

async function readLog() {
  const logs = new CloudWatchLogsClient(place);
  // While the log group does not exist the call rejects, and while it is empty the text is ''.
  // Either way vi.waitFor in the test tries again.
  const { events = [] } = await logs.send(
    new FilterLogEventsCommand({ logGroupName: '/aws/lambda/photo_handler' }),
  );
  return events.map(({ message }) => message).join('');
}

/**
 * The runtime has to be in LAMBDA_RUNTIMES. For another one find gives undefined, and reading its
 * handler throws.
 */
const handlerOf = (runtime: string) => LAMBDA_RUNTIMES.find((each) => each.runtime === runtime)!.handler;

/**
 * Each category gives 2 runtimes × 2 Powertools settings = 4 cases, and only the first event type
 * of a category is tried.
 */
const cases = S3_EVENT_CATEGORIES.flatMap(({ id, events }) =>
  ['nodejs24.x', 'python3.14'].flatMap((runtime) =>
    [true, false].map((enablePowertools) => ({ id, eventType: events[0]!.value, runtime, enablePowertools })),
  ),
);

test.each(cases)(
  'a handler for $id on $runtime works at once, with Powertools: $enablePowertools',
  async ({ id, eventType, runtime, enablePowertools }) => {
    const config = {
      functionName: 'photo_handler',
      bucketName: 'photos',
      region: aws.region,
      enablePowertools,
      enableXray: true,
    };
    const { handlerCode } = generateLambdaCode({ ...config, eventTypes: [eventType] }, runtime, 'sam-yaml');
    // The using declaration disposes of the session when the case ends, also when an expectation
    // fails.
    using session = new TestLambda(aws.credentials);
    const params = {
      ...config,
      runtime,
      handler: handlerOf(runtime),
      code: handlerCode,
      events: [eventType],
    };
    // A function for new objects is started by its first one.
    if (id !== 'ObjectCreated') await put();
    // The function must be deployed before the cause below runs, or there would be nothing to
    // receive the event.
    expect(await deployFunction(session, params)).toMatchObject({ success: true });

    const [cause, line] = kinds[id];
    await cause();
    // Lambda writes the REPORT line when an invocation is over. Waiting for it as well as for the
    // expected line means that the checks below see the whole run, and not a log in which an error
    // could still follow.
    const log = await vi.waitFor(async () => {
      const text = await readLog();
      expect(text).toContain(line);
      expect(text).toContain('REPORT');
      return text;
    }, 20_000);
    expect(log).toContain(Key);
    // Node.js logs an uncaught exception as Invoke Error, Python as [ERROR]. A handler can print
    // the expected line and still fail afterwards, which only this check notices.
    expect(log).not.toMatch(/Invoke Error|\[ERROR\] |Failed to/);
  },
);

test('a function that may only read writes nothing, and has its extra rights where they count', async () => {
  // The method names are joined at run time, so the source contains neither put_object nor
  // delete_object in one piece. The empty TagSet is needed because boto3 checks required
  // parameters before it sends, and that error is no ClientError.
  const code = `import boto3
from botocore.exceptions import ClientError

def lambda_handler(event, context):
    s3 = boto3.client("s3")
    versions = s3.list_object_versions(Bucket="photos").get("Versions", [])
    refused = []
    for change in ("put_" + "object", "delete_" + "object", "put_" + "object_tagging"):
        more = {"Tagging": {"TagSet": []}} if "tagging" in change else {}
        try:
            getattr(s3, change)(Bucket="photos", Key=versions[0]["Key"], **more)
        except ClientError as error:
            refused.append(error.response["Error"]["Code"])
    return refused
`;
  using session = new TestLambda(aws.credentials);
  // The function takes the key from versions[0]. Without an object the list would be empty, and
  // the handler would raise an IndexError in place of an answer.
  await put();
  const runtime = 'python3.14';
  const result = await deployFunction(session, {
    functionName: 'reader',
    bucketName: 'photos',
    region: aws.region,
    runtime,
    handler: handlerOf(runtime),
    code,
    events: ['s3:ObjectRemoved:*'],
    extraActions: ['s3:ListBucketVersions'],
  });
  expect(result).toMatchObject({ success: true });
  // Without an InvocationType the call waits for the function, and Payload holds what the handler
  // returned.
  const { Payload } = await new LambdaClient(place).send(new InvokeCommand({ FunctionName: 'reader' }));
  // One refusal is expected for each of the three changes. A change that got through would add
  // nothing and leave the list shorter.
  expect(JSON.parse(Payload!.transformToString())).toEqual(['AccessDenied', 'AccessDenied', 'AccessDenied']);
});
