import { gzipSync } from 'node:zlib';
import { CreateBucketCommand, PutObjectCommand, type PutObjectCommandInput } from '@aws-sdk/client-s3';
import { queryRequests, type SelectQuery } from '@corvane/bridge/cost/queries.ts';
import { beforeAll, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { selectError, selectEvent } from '../../../../test/support/selectEvents.ts';
import { clientOf } from '../../testing/testClient.ts';
import { TestSession } from '../../testing/testSession.ts';
import { longestResult } from './readRecords.ts';
import { registerS3QueryIPCHandlers } from './registerS3Queries.ts';

/** The events with which a server answers queries in the bucket "scripted". */
let events: Iterable<Uint8Array> | AsyncIterable<Uint8Array> = [];

/**
 * Replaces the answer to one operation in one bucket. HeadObject on "scripted" is not matched, and
 * whatever it says of the absent object, selectObject goes on to the query.
 */
const aws = await startAwsForTests({
  answers: [
    {
      match: { operation: 'SelectObjectContent', bucket: 'scripted' },
      // events is read when the request arrives, so a test may assign it anew between two queries.
      reply: () => new Response(ReadableStream.from(events)),
    },
  ],
});
const bucketName = 'lake';
const expression = 'SELECT * FROM s3object s';

/**
 * The extra input is spread last and so can add headers or a storage class.
 */
const put = (Key: string, Body: string | Uint8Array, more: Partial<PutObjectCommandInput> = {}) =>
  aws.client().send(new PutObjectCommand({ Bucket: bucketName, Key, Body, ...more }));

/**
 * Makes a session with handlers of its own. Without an endpoint it counts as AWS; with one, as
 * another server, for which bucket names are not refused and a 405 is not explained.
 */
function signedIn(endpoint?: string) {
  const session = new TestSession(aws.credentials, endpoint);
  registerS3QueryIPCHandlers(session.registry, session);
  const api = clientOf(session.registry, queryRequests);
  const select = async (query: Partial<SelectQuery>) => {
    const reply = await api.s3Select({ bucketName, key: 'people.csv', expression, ...query });
    // Records arrive as a Blob, whose text has to be read before it can be compared. Failures pass
    // through unchanged.
    return reply.success ? { ...reply, records: await reply.records.text() } : reply;
  };
  return { session, api, select };
}

beforeAll(async () => {
  // The second bucket has to exist too, although no object is ever put there.
  for (const Bucket of [bucketName, 'scripted']) await aws.client().send(new CreateBucketCommand({ Bucket }));
});

test('reads CSV, plain and compressed, and JSON lines', async () => {
  const { select } = signedIn();
  const csv = 'id,name\n1,"Smith, Ann"\n2,Zoë\n';
  await put('people.csv', csv);
  await put('people.csv.gz', gzipSync(csv));
  await put('people.jsonl', '{"id":1}\n{"id":2}\n');
  // The header line is missing here because csvOptions asks for USE, which takes the first line as
  // column names.
  const found = { success: true, format: 'CSV', truncated: false, records: '1,"Smith, Ann"\n2,Zoë\n' };
  // The cast lets lower case past the type checker, to show that choiceOf accepts it.
  expect(await select({ inputFormat: 'csv' as 'CSV', outputFormat: 'CSV' })).toEqual(found);
  expect(await select({ key: 'people.csv.gz', outputFormat: 'CSV', compressionType: 'GZIP' })).toEqual(found);
  // No output format is given, so the reply tells of the default, JSON.
  expect(await select({ key: 'people.jsonl', inputFormat: 'JSON', jsonType: 'LINES' })).toEqual({
    success: true,
    format: 'JSON',
    truncated: false,
    records: '{"id":1}\n{"id":2}\n',
  });
});

test('puts characters together that are split between two events', async () => {
  const { select } = signedIn();
  // "ë" takes two bytes in UTF-8, and the cut after three bytes falls between them: "Z", "o" and
  // half a character come first. Decoding each event by itself would spoil both halves.
  const [head, tail] = [Buffer.from('Zoë\n').subarray(0, 3), Buffer.from('Zoë\n').subarray(3)];
  events = [
    selectEvent('Records', head),
    selectEvent('Cont'),
    selectEvent('Records', tail),
    selectEvent('End'),
  ];
  expect(await select({ bucketName: 'scripted' })).toMatchObject({ records: 'Zoë\n' });
});

test('answers whole lines of a long result, and leaves the rest', async () => {
  const { select } = signedIn();
  const line = 'x'.repeat(1023);
  // 10,240 lines of 1,024 characters make exactly longestResult, the most that still counts as
  // whole.
  const most = `${line}\n`.repeat(longestResult / 1024);
  events = [selectEvent('Records', Buffer.from(most)), selectEvent('End')];
  expect(await select({ bucketName: 'scripted' })).toMatchObject({ truncated: false, records: most });
  // The second event takes the result over the limit, and the cut falls right after the last line
  // break of the first.
  events = (async function* () {
    yield selectEvent('Records', Buffer.from(most));
    yield selectEvent('Records', Buffer.from('more'));
    // Never settles: a reader that waited for the end of the stream after the cut would hang here.
    await new Promise(() => {});
  })();
  expect(await select({ bucketName: 'scripted' })).toMatchObject({ truncated: true, records: most });
  // One character less than the limit, then "more": the limit now falls inside the unfinished
  // line, which is dropped whole. No End event is needed, since reading stops before its absence
  // matters.
  events = [selectEvent('Records', Buffer.from(`${most.slice(1)}more`))];
  expect(await select({ bucketName: 'scripted' })).toMatchObject({
    truncated: true,
    records: most.slice(1),
  });
  // Without any line break there is no whole line to keep, so the text is cut at the limit itself.
  events = [selectEvent('Records', Buffer.alloc(longestResult + 1, 'x'))];
  expect(await select({ bucketName: 'scripted' })).toMatchObject({
    truncated: true,
    records: 'x'.repeat(longestResult),
  });
});

test('a result without its end has failed, with what the server has said in place of it', async () => {
  const { select } = signedIn(aws.endpoint);
  // The message comes as a record and no End follows, which is the only sign that the query has
  // failed.
  events = [selectEvent('Records', Buffer.from('failed to parse query'))];
  expect(await select({ bucketName: 'scripted' })).toEqual({
    success: false,
    error: 'The server broke off its answer. The last that it sent: failed to parse query',
    code: 'UnfinishedResult',
  });
});

test('an error in the middle of a result is that of the query', async () => {
  const { select } = signedIn();
  const error = 'Error parsing CSV file.';
  // The record that came before the error is given up: the reply has no records, only the failure.
  events = [selectEvent('Records', Buffer.from('1\n')), selectError('CSVParsingError', error)];
  expect(await select({ bucketName: 'scripted' })).toEqual({
    success: false,
    error,
    code: 'CSVParsingError',
  });
});

test('says what is wrong with a query before it sends anything, and what S3 says of it', async () => {
  const { session, select } = signedIn();
  // Takes any object, so that values can be tried which the type of a query forbids, such as the
  // number 5.
  const invalid = async (query: object) => {
    const reply = await select(query);
    expect(reply).toMatchObject({ success: false, code: 'InvalidParameter' });
    return 'error' in reply && reply.error;
  };
  expect(await invalid({ bucketName: ' ' })).toBe('bucketName and key are required');
  expect(await invalid({ expression: '\n' })).toBe('SQL expression is required');
  expect(await invalid({ inputFormat: 5 })).toBe('Input format must be CSV, JSON, or Parquet');
  expect(await invalid({ outputFormat: 'PARQUET' })).toBe('Output format must be CSV or JSON');
  expect(await invalid({ compressionType: 'zip' })).toBe('Unsupported compression type: zip');
  // Has to stay above the next put, which would itself be among the requests.
  expect(aws.requests()).toEqual([]);

  await put('people.csv', 'id\n1\n');
  // This one passes the checks made here, which do not parse SQL, so the code is the server's own.
  expect(await select({ expression: 'SELEC * FRM s3object' })).toMatchObject({
    success: false,
    code: 'ParseUnexpectedToken',
  });
  session.signOut();
  expect(await select({})).toEqual({ success: false, error: 'No credentials available', code: 'Error' });
});

test('does not ask S3 for what it refuses', async () => {
  const { select } = signedIn();
  // HeadObject reports this class, and refuseArchived throws because of it.
  await put('old.csv', 'id\n1\n', { StorageClass: 'GLACIER' });
  expect(await select({ key: 'old.csv' })).toEqual({
    success: false,
    error:
      'S3 Select is not available for objects in GLACIER storage class or access tier. Restore or move the object to a supported storage class first.',
    code: 'InvalidObjectState',
  });
  const unsupported = { code: 'UnsupportedResource', serviceLimitation: 'S3SelectUnavailable' };
  // These two are refused by the form of their names, so neither bucket has to exist.
  expect(await select({ bucketName: 'lake--x-s3' })).toMatchObject(unsupported);
  const outpost = 'arn:aws:s3-outposts:us-east-1:123456789012:outpost/op-1/bucket/lake';
  expect(await select({ bucketName: outpost })).toMatchObject(unsupported);
  // Asks for this operation alone, since the put and the HeadObject before the refusal were sent.
  expect(aws.requests({ operation: 'SelectObjectContent' })).toEqual([]);
});

test('explains what an account without S3 Select gets, and believes other servers', async () => {
  await put('people.csv', 'id\n1\n');
  const message = 'The specified method is not allowed against this resource.';
  const refuse = { status: 405, code: 'MethodNotAllowed', message };
  // Given without a count, the fault meets both queries below: the same refusal is explained for
  // AWS and repeated word for word for the other server.
  aws.fault({ operation: 'SelectObjectContent' }, refuse);
  expect(await signedIn().select({})).toMatchObject({
    success: false,
    error: expect.stringContaining('AWS closed S3 Select to new customers on July 25, 2024'),
    code: 'MethodNotAllowed',
    serviceLimitation: 'S3SelectUnavailable',
    serviceError: message,
    serviceRequestId: expect.any(String),
  });
  expect(await signedIn(aws.endpoint).select({})).toEqual({
    success: false,
    error: message,
    code: 'MethodNotAllowed',
  });
});

test('a query ends with the sign-in that it was made for', async () => {
  const { session, select } = signedIn();
  await put('people.csv', 'id\n1\n');
  const bob = { ...aws.credentials, accessKeyId: 'AKIABOB' };
  // Used for its timing: the other user signs in while HeadObject is under way, so the client is
  // refused when selectObject asks for it a second time.
  aws.fault({ operation: 'HeadObject' }, { times: 1, meanwhile: () => session.signIn(bob) });
  expect(await select({})).toEqual({
    success: false,
    error: 'Connection changed while querying the object. Retry with the current profile.',
    code: 'ConnectionChanged',
  });
  expect(aws.requests({ operation: 'SelectObjectContent' })).toEqual([]);
});

test('tells what an object seems to be', async () => {
  const { api } = signedIn();
  // The content is not really compressed. The hint follows the header, and the size is the five
  // bytes that were stored.
  await put('people.csv', 'id\n1\n', { ContentType: 'text/csv', ContentEncoding: 'gzip' });
  expect(await api.getObjectInfo({ bucketName, key: 'people.csv' })).toEqual({
    success: true,
    size: 5,
    contentType: 'text/csv',
    lastModified: expect.stringMatching(/^\d{4}-.*Z$/),
    detectedFormat: 'CSV',
    compressionHint: 'GZIP',
  });
  expect(await api.getObjectInfo({ bucketName, key: 'none.csv' })).toMatchObject({ success: false });
});
