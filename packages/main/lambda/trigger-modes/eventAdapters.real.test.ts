/*
 * Runs the event adapters in real Node.js and Python processes, each beside a small handler that
 * records what it is called with. Both languages get the same events and must give the same
 * results, which keeps the two adapters in step. The processes hand back JSON on their output, and
 * that is compared with the expected answers and calls.
 */
import { execFile } from 'node:child_process';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { afterAll, expect, test } from 'vitest';
import { NODE_EVENT_ADAPTER_SOURCE, PYTHON_EVENT_ADAPTER_SOURCE } from './eventAdapters.ts';

/**
 * One folder serves all tests here. The later ones overwrite adapter and handler in it.
 */
const folder = await mkdtemp(join(tmpdir(), 'adapters-'));
afterAll(() => rm(folder, { recursive: true }));

/** Each handler answers what it gets, and fails for the key "broken". */
const languages = {
  'Node.js': {
    program: process.execPath,
    files: {
      'index.js': NODE_EVENT_ADAPTER_SOURCE,
      'app.js': `exports.default = { handler: async (event, context) => {
        if (event.Records?.[0]?.s3?.object.key === 'broken') throw new Error('no');
        (context.calls ??= []).push(event);
        return event;
      } };`,
      'run.js': `(async () => {
        const results = [];
        for (const event of JSON.parse(process.argv[2])) {
          const context = {};
          results.push([await require('./index.js').handler(event, context), context.calls]);
        }
        process.stdout.write('\\n' + JSON.stringify(results));
      })();`,
    },
  },
  Python: {
    program: 'python3',
    files: {
      'handler.py': PYTHON_EVENT_ADAPTER_SOURCE,
      'app.py': `def handler(event, context):
  if event.get("Records") and event["Records"][0].get("s3", {}).get("object", {}).get("key") == "broken":
    raise ValueError("no")
  context.setdefault("calls", []).append(event)
  return event`,
      'run.py': `import json, sys, handler
results = []
for event in json.loads(sys.argv[1]):
  context = {}
  results.append([handler.lambda_handler(event, context), context.get("calls")])
print("\\n" + json.dumps(results))`,
    },
  },
};

/**
 * An event as EventBridge delivers it, with the key in plain text.
 */
const fromEventBridge = (key: string, region = 'eu-west-1') => ({
  source: 'aws.s3',
  'detail-type': 'Object Created',
  region,
  time: '2027-01-02T03:04:05Z',
  detail: {
    bucket: { name: 'b' },
    object: { key, size: 5, etag: 'abc', sequencer: '00A1' },
    'request-id': 'R1',
    requester: '123456789012',
    'source-ip-address': '1.2.3.4',
    reason: 'CopyObject',
  },
});

/**
 * What the adapter should make of such an event. The requester becomes the principal and etag
 * becomes eTag. The name is ObjectCreated:Put even though the reason was CopyObject. The key is
 * expected just as given, so a caller passes it encoded.
 */
const s3Event = (key: string, partition = 'aws', awsRegion = 'eu-west-1') => ({
  Records: [
    {
      eventVersion: '2.1',
      eventSource: 'aws:s3',
      awsRegion,
      eventTime: '2027-01-02T03:04:05Z',
      eventName: 'ObjectCreated:Put',
      userIdentity: { principalId: '123456789012' },
      requestParameters: { sourceIPAddress: '1.2.3.4' },
      responseElements: { 'x-amz-request-id': 'R1' },
      s3: {
        s3SchemaVersion: '1.0',
        configurationId: 'eventbridge',
        bucket: { name: 'b', arn: `arn:${partition}:s3:::b` },
        object: { key, size: 5, eTag: 'abc', sequencer: '00A1' },
      },
    },
  ],
});

const message = (messageId: string, body: unknown) => ({
  messageId,
  eventSource: 'aws:sqs',
  body: typeof body === 'string' ? body : JSON.stringify(body),
});

test.each(Object.entries(languages))(
  'a handler in %s gets the events of S3 alone',
  async (_, { program, files }) => {
    for (const [name, text] of Object.entries(files)) await writeFile(join(folder, name), text);
    // Already in the form of S3, so it has to reach the handler unchanged, alone or inside a queue
    // message.
    const direct = { Records: [{ eventSource: 'aws:s3', s3: { object: { key: 'direct' } } }] };
    // The order matters, as the results below are matched by position. The batch mixes a good
    // message, one that makes the handler throw, one that is not JSON, one from EventBridge and
    // one without any event.
    const events = [
      direct,
      { test: true },
      fromEventBridge('my photos/1+1=é.jpg'),
      fromEventBridge('a', 'cn-north-1'),
      {
        Records: [
          message('1', direct),
          message('2', { Records: [{ s3: { object: { key: 'broken' } } }] }),
          message('3', '{'),
          message('4', fromEventBridge('a')),
          message('5', {}),
        ],
      },
      { Records: [message('1', { Event: 's3:TestEvent', Bucket: 'b' })] },
    ];
    // The script that drives the adapter is run.js or run.py, the only name in each set that
    // starts so.
    const run = Object.keys(files).find((name) => name.startsWith('run'))!;
    const { stdout, stderr } = await promisify(execFile)(program, [
      join(folder, run),
      JSON.stringify(events),
    ]);
    // Space becomes +, while +, = and é become %2B, %3D and %C3%A9. The slash stays.
    const encoded = s3Event('my+photos/1%2B1%3D%C3%A9.jpg');
    // Only the ids of failed messages are returned, so that SQS can deliver these again without
    // the rest. Message 5 holds nothing for the handler and is no failure.
    const failures = { batchItemFailures: [{ itemIdentifier: '2' }, { itemIdentifier: '3' }] };
    // Handler and adapter may print too, so the scripts start a new line and only the last one is
    // read. In each pair the answer comes first, then the calls; null means that the handler was
    // never called, as for the test event of S3.
    expect(JSON.parse(stdout.trim().split('\n').at(-1)!)).toEqual([
      [direct, [direct]],
      [{ test: true }, [{ test: true }]],
      [encoded, [encoded]],
      [s3Event('a', 'aws-cn', 'cn-north-1'), [s3Event('a', 'aws-cn', 'cn-north-1')]],
      [failures, [direct, s3Event('a')]],
      [{ batchItemFailures: [] }, null],
    ]);
    // One line each for messages 2 and 3. Both streams are searched because the languages need not
    // log to the same one.
    expect((stdout + stderr).match(/Failed to process SQS message/g)).toHaveLength(2);
  },
);

test.each([
  ['app.js must export handler', process.execPath, 'app.js', 'index.js', NODE_EVENT_ADAPTER_SOURCE],
  ['app.py must define lambda_handler', 'python3', 'app.py', 'handler.py', PYTHON_EVENT_ADAPTER_SOURCE],
])('%s', async (message, program, app, adapter, source) => {
  // An empty file loads without error but defines no handler.
  await writeFile(join(folder, app), '');
  await writeFile(join(folder, adapter), source);
  // Nothing sends an event here, so the adapter has to complain while it loads. The error of
  // execFile includes what the process wrote to stderr, which is where the message is found.
  await expect(promisify(execFile)(program, [join(folder, adapter)])).rejects.toThrow(message);
});
