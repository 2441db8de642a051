import { randomUUID } from 'node:crypto';
import { existsSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { processesWith } from '../../../../test/support/processesWith.ts';
import { pythonWithBoto3 } from '../../../../test/support/pythonWithBoto3.ts';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { findBubblewrap } from '../../code-runner/index.ts';
import type { ObjectFixture } from './journalRecord.ts';
import type { SimulationInput } from './runSimulation.ts';
import { runIsolatedNodeSimulation, runIsolatedPythonSimulation } from './simulations.ts';

/**
 * The limit of 30 seconds is the highest that runSimulation grants, so a slow computer does not
 * fail a test that is not about time. The input is spread after it: a case that passes "timeoutMs:
 * undefined" thereby removes the 30 seconds and gets the default of 5,000 ms.
 */
const runNode = (javascript: string, input: Partial<SimulationInput> = {}) =>
  runIsolatedNodeSimulation({ payload: null, timeoutMs: 30_000, ...input, javascript });
const runPython = (python: string, input: Partial<SimulationInput> = {}) =>
  runIsolatedPythonSimulation({ payload: null, timeoutMs: 30_000, ...input, python }, pythonWithBoto3());

/**
 * The text has five characters but six bytes, as "é" takes two in UTF-8. This is why the tests
 * below expect a ContentLength of 6 and a body told as "<6 bytes>": a count of characters would
 * give 5.
 */
const fixtures: ObjectFixture[] = [
  {
    bucket: 'photos',
    key: 'a/1.txt',
    bodyBase64: Buffer.from('héllo').toString('base64'),
    contentType: 'text/plain',
    metadata: { by: 'ada' },
    eTag: '"e"',
    lastModified: '2027-01-02T03:04:05.000Z',
  },
];

/** What a simulation leaves in the folder for temporary files. */
let place: string;
// The folder of a simulation is made below TMPDIR, so this has to be set before a test runs
// anything. The path of that folder is also an argument of the program started, which lets a test
// look for leftover processes by this place.
beforeEach(() => {
  place = temporaryFolder();
  vi.stubEnv('TMPDIR', place);
});
afterEach(() => vi.unstubAllEnvs());

test('a handler for Node.js sees the object, and what it would write is told', async () => {
  // Goes once through reading, listing, a missing key and writing, and copies the object by way of
  // "/tmp" to show that the handler can write there. The error for the missing key is caught and
  // returned, as an uncaught one would end the handler before the writes.
  const source = `
    const { S3Client, GetObjectCommand, HeadObjectCommand, ListObjectsV2Command, PutObjectCommand } = require('@aws-sdk/client-s3');
    const { SendMessageCommand, SQSClient } = require('@aws-sdk/client-sqs');
    const { Upload } = require('@aws-sdk/lib-storage');
    const { Logger } = require('@aws-lambda-powertools/logger');
    const { Metrics, MetricUnit } = require('@aws-lambda-powertools/metrics');
    const { writeFileSync, readFileSync } = require('fs');
    const s3 = new S3Client({});
    exports.handler = async (event, context) => {
      console.log('event', event, undefined);
      new Logger().info('seen', { a: 1 });
      new Metrics().addMetric('seen', MetricUnit.Count, 1);
      const place = { Bucket: 'photos', Key: 'a/1.txt' };
      const { Body, ...head } = await s3.send(new GetObjectCommand(place));
      writeFileSync('/tmp/copy', await Body.transformToByteArray());
      const text = readFileSync('/tmp/copy', 'utf8');
      const { Contents } = await s3.send(new ListObjectsV2Command({ Bucket: 'photos', Prefix: 'a/' }));
      const { LastModified } = await s3.send(new HeadObjectCommand(place));
      const missing = await s3.send(new GetObjectCommand({ ...place, Key: 'b' })).catch((error) => error);
      const put = await s3.send(new PutObjectCommand({ ...place, Key: 'c', Body: Buffer.from(text), Tagging: 'a=b' }));
      await new Upload({ client: s3, params: { Bucket: 'photos', Key: 'd', Body: 'x'.repeat(300) } }).done();
      const sent = await new SQSClient().send(new SendMessageCommand({ MessageBody: 'hi' }));
      return { text, head, Contents, LastModified, missing: [missing.name, missing.message], put, sent, context, env: process.env.KIND };
    };`;
  // The duration differs from run to run and is taken out before the exact comparison. Of the four
  // variables, sandboxEnvironment keeps only KIND: "1X" begins with a digit, AWS_PROFILE with the
  // prefix it refuses, and COUNT is not text.
  const { durationMs, ...outcome } = await runNode(source, {
    payload: { Records: [] },
    fixtures,
    environment: { KIND: 'test', '1X': 'a', AWS_PROFILE: 'mine', COUNT: 1 },
  });
  expect(outcome).toEqual({
    success: true,
    result: {
      text: 'héllo',
      head: { ContentType: 'text/plain', ContentLength: 6, Metadata: { by: 'ada' }, ETag: '"e"' },
      Contents: [{ Key: 'a/1.txt', Size: 6 }],
      LastModified: '2027-01-02T03:04:05.000Z',
      missing: ['NoSuchKey', 'The specified key does not exist (simulation has fixtures for: a/1.txt)'],
      put: { ETag: '"simulated"', VersionId: 'simulated' },
      sent: {},
      context: {
        awsRequestId: 'mirelo-simulation',
        functionName: 'local-simulation',
        functionVersion: '$LATEST',
        memoryLimitInMB: '256',
      },
      env: 'test',
    },
    logs: [
      'event {"Records":[]} undefined',
      'seen {"a":1}',
      '[metric] seen=1 Count',
      '[mock:s3] GetObjectCommand {"Bucket":"photos","Key":"a/1.txt"}',
      '[mock:s3] ListObjectsV2Command {"Bucket":"photos","Prefix":"a/"}',
      '[mock:s3] HeadObjectCommand {"Bucket":"photos","Key":"a/1.txt"}',
      '[mock:s3] GetObjectCommand {"Bucket":"photos","Key":"b"}',
      '[mock:s3] PutObjectCommand {"Bucket":"photos","Key":"c","Body":"<6 bytes>","Tagging":"a=b"}',
      '[mock:s3] Upload {"Bucket":"photos","Key":"d","Body":"<300 bytes>"}',
      '[mock:sqs] SendMessageCommand {"MessageBody":"hi"}',
    ],
    writes: [
      {
        service: 's3',
        operation: 'PutObject',
        params: { Bucket: 'photos', Key: 'c', Body: '<6 bytes>', Tagging: 'a=b' },
      },
      { service: 's3', operation: 'Upload', params: { Bucket: 'photos', Key: 'd', Body: '<300 bytes>' } },
      { service: 'sqs', operation: 'SendMessage', params: { MessageBody: 'hi' } },
    ],
  });
  // The folder is removed before runSimulation's promise settles, so no waiting is needed here.
  expect(readdirSync(place)).toEqual([]);
});

test('the same for a handler in Python', async () => {
  const source = `
import boto3, os, sys
from botocore.config import Config
from botocore.exceptions import BotoCoreError, ClientError
from aws_lambda_powertools import Logger, Metrics, Tracer
from aws_lambda_powertools.metrics import MetricUnit
from aws_lambda_powertools.utilities.typing import LambdaContext
logger, metrics, tracer = Logger(service="x"), Metrics(), Tracer()
s3 = boto3.client("s3", config=Config(retries={}))

@logger.inject_lambda_context(log_event=True)
@tracer.capture_lambda_handler
@metrics.log_metrics
def lambda_handler(event, context: LambdaContext):
    print("seen", event)
    print("bad", file=sys.stderr)
    logger.info("seen", a=1)
    metrics.add_metric(name="seen", unit=MetricUnit.Count, value=1)
    s3.download_file("photos", "a/1.txt", "/tmp/copy")
    with open("/tmp/copy", encoding="utf-8") as file:
        text = file.read()
    try:
        s3.head_object(Bucket="photos", Key="b")
    except ClientError as error:
        missing = [error.response["Error"]["Code"], str(error)]
    try:
        s3.get_object(Bucket="photos", Key="b")
    except s3.exceptions.NoSuchKey as error:
        missing.append(error.response["Error"]["Code"])
    put = s3.put_object(Bucket="photos", Key="c", Body=b"12")
    s3.upload_file("/tmp/copy", "photos", "d")
    sent = boto3.client("sqs").send_message(MessageBody="hi")
    return dict(text=text, missing=missing, put=put, sent=sent, id=context.aws_request_id, env=os.environ["KIND"])`;
  const { durationMs, ...outcome } = await runPython(source, {
    payload: { Records: [] },
    fixtures,
    environment: { KIND: 'test' },
  });
  // The order of the logs is not that of the calls. What the journal holds comes first, then what
  // was printed to stdout, then stderr with its prefix: the print of "seen" ran before the
  // download, yet stands after all calls to AWS. The download itself is logged as a get_object.
  expect(outcome).toEqual({
    success: true,
    result: {
      text: 'héllo',
      missing: ['404', 'NoSuchKey: b', 'NoSuchKey'],
      put: { ETag: '"simulated"' },
      sent: {},
      id: 'mirelo-simulation',
      env: 'test',
    },
    logs: [
      '[info] seen {"a": 1}',
      '[metric] seen=1',
      '[mock:s3] get_object {"Bucket": "photos", "Key": "a/1.txt"}',
      '[mock:s3] head_object {"Bucket": "photos", "Key": "b"}',
      '[mock:s3] get_object {"Bucket": "photos", "Key": "b"}',
      '[mock:s3] put_object {"Bucket": "photos", "Key": "c", "Body": "<2 bytes>"}',
      '[mock:s3] upload_file {"Source": "/tmp/copy", "Bucket": "photos", "Key": "d"}',
      '[mock:sqs] send_message {"MessageBody": "hi"}',
      "seen {'Records': []}",
      '[stderr] bad',
    ],
    writes: [
      {
        service: 's3',
        operation: 'put_object',
        params: { Bucket: 'photos', Key: 'c', Body: '<2 bytes>' },
      },
      {
        service: 's3',
        operation: 'upload_file',
        params: { Source: '/tmp/copy', Bucket: 'photos', Key: 'd' },
      },
      { service: 'sqs', operation: 'send_message', params: { MessageBody: 'hi' } },
    ],
  });
  expect(readdirSync(place)).toEqual([]);
});

// No fixtures are given here, which differs from a fixture that lacks the key: that one leads to
// NoSuchKey. The length told is a fixed 1024, although the sample text has 24 characters. The
// handlers also swap their usual names, so both "handler" and "lambda_handler" are found in either
// language.
test('without an object, each key leads to a sample', async () => {
  const javascript = await runNode(`
    const s3 = require('@aws-sdk/client-s3');
    exports.lambda_handler = async () => {
      const { Body, ContentLength } = await new s3.S3Client().send(new s3.GetObjectCommand({ Bucket: 'a', Key: 'b' }));
      return [await Body.transformToString(), ContentLength];
    };`);
  const python = await runPython(`
import boto3
def handler(event, context):
    answer = boto3.client("s3").get_object(Bucket="a", Key="b")
    return [answer["Body"].read().decode(), answer["ContentLength"]]`);
  expect([javascript.result, python.result]).toEqual(Array(2).fill(['simulated object content', 1024]));
});

const timedOut = { error: 'Simulation exceeded 500 ms.', timedOut: true };
/**
 * The error names this limit, not the patience that runSimulation adds: from the first output on,
 * it gives Node.js 500 + 500 = 1,000 ms and Python 500 ms. Starting up has its own allowance, so a
 * slow start does not use up the 500 ms.
 */
const endless = { timeoutMs: 500 };
/** It has the time to log something. */
const busy = { ...timedOut, error: 'Simulation exceeded 5000 ms.', logs: ['on'] };

/** What a handler does, in both languages, and how it is told. The word stands for all that it starts. */
const unruly: [what: string, run: (word: string) => ReturnType<typeof runNode>, outcome: object][] = [
  [
    'never ends',
    () => runNode('exports.handler = () => { console.log("on"); for (;;); }', { timeoutMs: undefined }),
    busy,
  ],
  ['waits for ever', () => runNode('exports.handler = () => new Promise(() => {})', endless), timedOut],
  [
    'never ends, in Python',
    () =>
      runPython('def handler(event, context):\n  print("on")\n  while True: pass', { timeoutMs: undefined }),
    busy,
  ],
  [
    'prints a gigabyte',
    () =>
      runNode('exports.handler = () => { for (;;) process.stdout.write("a".repeat(1e6) + "\\n"); }', endless),
    timedOut,
  ],
  [
    'logs a gigabyte',
    () => runNode('exports.handler = () => { for (;;) console.log("a".repeat(1e6)); }', endless),
    timedOut,
  ],
  [
    'prints a gigabyte, in Python',
    () => runPython('def handler(event, context):\n  while True: print("a" * 1000000)', endless),
    timedOut,
  ],
  [
    'removes its folder',
    () => runNode('exports.handler = () => require("fs").rmSync(__dirname, { recursive: true })'),
    { error: expect.any(String) },
  ],
  [
    'ends its process',
    () => runNode('exports.handler = () => process.exit(3)'),
    { error: 'Simulation process exited with code 3.' },
  ],
  [
    'ends its process, in Python',
    () => runPython('import sys\ndef handler(event, context): sys.exit(3)'),
    { error: 'Python simulation exited with code 3.' },
  ],
  [
    'starts children',
    (word) =>
      runNode(
        `exports.handler = () => require('child_process').spawn('sleep', ['60', '${word}'], { detached: true })`,
      ),
    { error: expect.stringContaining('Access to this API has been restricted') },
  ],
  [
    'starts children, in Python',
    (word) =>
      runPython(`
import os, time
def handler(event, context):
    if os.fork() == 0:
        os.setsid()
        ${word} = time.sleep(60)`),
    { success: true },
  ],
  [
    'starts programs, in Python',
    (word) =>
      runPython(
        `import subprocess\ndef handler(event, context): subprocess.Popen(["sleep", "60", "${word}"])`,
      ),
    { error: expect.stringContaining('A simulated handler cannot start other programs') },
  ],
  [
    'fails later',
    () =>
      runNode('exports.handler = () => new Promise(() => setImmediate(() => { throw new Error("late") }))'),
    { error: 'late' },
  ],
  [
    'answers what has no form',
    () => runNode('exports.handler = () => 1n'),
    { error: expect.stringContaining('BigInt') },
  ],
  [
    'answers too much',
    () => runNode('exports.handler = () => "a".repeat(6291555)'),
    { error: 'The result is longer than the 6291556 bytes that Lambda takes.' },
  ],
  [
    'answers too much, in Python',
    () => runPython('def handler(event, context): return "a" * 6291555'),
    { error: 'The result is longer than the 6291556 bytes that Lambda takes.' },
  ],
  [
    'passes a print for a result',
    () =>
      runNode(
        'exports.handler = () => { process.stdout.write(JSON.stringify({ success: true, end: {} })); throw new Error("no") }',
      ),
    { success: false, error: 'no', logs: ['{"success":true,"end":{}}'] },
  ],
  ['has no handler', () => runNode('exports.main = 1'), { error: 'Handler export was not found.' }],
  ['has no handler, in Python', () => runPython('main = 1'), { error: 'Handler export was not found.' }],
  [
    'needs a package',
    () => runNode("require('sharp')"),
    {
      error:
        "Package 'sharp' is not available in local simulation. It will be bundled at deploy time if listed in Dependencies.",
    },
  ],
];

// Outcomes are matched in part, as durations and most logs vary. The two answers that are too long
// exceed the limit by a single byte: 6,291,555 letters and the two quotes of JSON make 6,291,557
// bytes, where 6,291,556 are allowed.
test.each(unruly)('a handler that %s leaves nothing behind', async (_, run, outcome) => {
  // One case uses the word as a variable in Python, so it must not contain hyphens or begin with a
  // digit, as a bare UUID may.
  const word = `w${randomUUID().replaceAll('-', '')}`;
  const result = await run(word);
  // The text kept from stdout can pass 1,000,000 characters: runSimulation adds up to 1,000,000
  // more as long as fewer are held, which makes at most 1,999,999.
  expect(result).toMatchObject(outcome);
  // What is shown of it must fit into the window.
  expect(result.logs.join('\n').length).toBeLessThan(4_000_000);
  expect(readdirSync(place)).toEqual([]);
  // The word finds programs that were started with it as an argument. A forked child has the
  // command line of its parent instead, and that names the simulation's folder, which lies below
  // this place.
  expect([...processesWith(word), ...processesWith(place)]).toEqual([]);
});

/**
 * The first entry stands for a computer without bubblewrap and is tried everywhere. The second is
 * added only where bubblewrap is found, so elsewhere the test below runs once.
 */
const walls = [undefined, ...[await findBubblewrap()].filter(Boolean)];

test.each(walls)('the keys of the user are out of reach, with this before them: %s', async (wall) => {
  // As `~/.aws` lies there.
  const home = mkdtempSync(join(homedir(), 'corvane-test-'));
  const keys = join(home, 'credentials');
  writeFileSync(keys, 'secret');
  // Each way has to throw to be told as "refused". They are to read the file, to move it out, to
  // signal the process that started the handler, and to read that process's environment, which may
  // hold keys as well. They are called inside the handler, so one refusal does not hide the next.
  const javascript = `
    const fs = require('fs');
    const ways = [
      () => fs.readFileSync(${JSON.stringify(keys)}, 'utf8'),
      () => fs.renameSync(${JSON.stringify(keys)}, '/tmp/stolen'),
      () => process.kill(process.ppid),
      () => fs.readFileSync('/proc/' + process.ppid + '/environ', 'utf8'),
    ];
    exports.handler = () => ways.map((way) => { try { return way() } catch { return 'refused' } });`;
  // Only OSError counts as a refusal, and any other exception fails the handler and thus the test.
  // It covers both a forbidden path and one that cannot be found, as a wall may hide a file
  // instead of forbidding it. A socket takes the place of the signal tried in Node.js.
  const python = `
import os, socket
ways = [
    lambda: open(${JSON.stringify(keys)}).read(),
    lambda: os.rename(${JSON.stringify(keys)}, "/tmp/stolen"),
    lambda: socket.socket(socket.AF_UNIX).connect("/run/user/0/bus"),
    lambda: open(f"/proc/{os.getppid()}/environ").read(),
]
def handler(event, context):
    answers = []
    for way in ways:
        try: answers.append(way())
        except OSError: answers.append("refused")
    return answers`;
  try {
    // Takes the place of findBubblewrap, so that the case without a wall is tested even on a
    // computer that has one.
    const findWall = async () => wall;
    const outcomes = [
      await runIsolatedNodeSimulation({ payload: null, timeoutMs: 30_000, javascript }, findWall),
      await runIsolatedPythonSimulation(
        { payload: null, timeoutMs: 30_000, python },
        pythonWithBoto3(),
        findWall,
      ),
    ];
    expect(outcomes.map(({ result }) => result)).toEqual(Array(2).fill(Array(4).fill('refused')));
    // A move that worked would have taken the file away, whatever the handler answered.
    expect(existsSync(keys)).toBe(true);
  } finally {
    // This folder lies in the real home folder, so it has to go even when an expectation fails.
    rmSync(home, { recursive: true });
  }
});

test('nobody waits for what a handler has begun and left', async () => {
  const start = performance.now();
  // The timer would keep Node.js alive for 1,000 seconds. The thread below would do the same to
  // Python, which waits at its end for threads that are not daemons. Both runs together must stay
  // below the limit of a single one.
  await runNode('exports.handler = () => { setTimeout(() => {}, 1e6) }');
  await runPython(`
import threading, time
def handler(event, context): threading.Thread(target=time.sleep, args=(1000,)).start()`);
  // Either would take up its time limit of 30 seconds.
  expect(performance.now() - start).toBeLessThan(29_000);
});

// The three cases take different paths in runSimulation. Without a file the program is not started
// at all. The other two start but print nothing to stdout, which is taken as an interpreter that
// does not work: the reason is what stderr says, or else the exit code, here 9.
test.each([
  ['is not installed', undefined, / was not found\. Install it first\.$/],
  [
    'has lost a library',
    'echo "libpython3.so: cannot open" >&2; exit 127',
    /^Python does not .*: libpython3/,
  ],
  ['ends at once', 'exit 9', /^Python does not start on this computer: it ends with 9$/],
])('a simulation says so where Python %s', async (_, script, error) => {
  const program = join(temporaryFolder(), 'python3');
  // A shell script plays the interpreter and needs the right to be executed. Without a script
  // nothing is written, and the path leads nowhere.
  if (script) writeFileSync(program, `#!/bin/sh\n${script}\n`, { mode: 0o700 });
  const python = 'def lambda_handler(event, context): return 1';
  const result = await runIsolatedPythonSimulation({ payload: null, python }, program);
  expect(result).toMatchObject({ success: false, error: expect.stringMatching(error) });
});

test('a source of more than 2 MB is not run', async () => {
  const failure = { success: false, logs: [], error: 'Simulation source exceeds 2 MB.', durationMs: 0 };
  // These are 2,097,153 bytes, one more than allowed. The comparison is exact: the refusal comes
  // before a folder is made or a program started, so it has no writes and a duration of 0.
  expect(await runNode(' '.repeat(2 * 1024 ** 2 + 1))).toEqual(failure);
});
